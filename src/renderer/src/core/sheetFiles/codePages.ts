/** The encodings in which Windows programs wrote before Unicode. */
const ENCODINGS: Readonly<Record<number, string>> = {
  874: 'windows-874',
  932: 'shift_jis',
  949: 'euc-kr',
  950: 'big5',
  1200: 'utf-16le',
  1250: 'windows-1250',
  1251: 'windows-1251',
  1252: 'windows-1252',
  1253: 'windows-1253',
  1254: 'windows-1254',
  1255: 'windows-1255',
  1256: 'windows-1256',
  1257: 'windows-1257',
  1258: 'windows-1258',
  10000: 'macintosh',
  65001: 'utf-8',
}

/** GBK, in which a workbook is written that names none. */
export const CHINESE_CODE_PAGE = 936

const decoders = new Map<number, TextDecoder>()

/** For the reader, which without them takes every byte for a character. */
export const codePages = {
  utils: {
    decode(codePage: number, bytes: string | ArrayLike<number>): string {
      const decoder = decoders.get(codePage) ?? new TextDecoder(ENCODINGS[codePage] ?? 'gbk')
      decoders.set(codePage, decoder)
      // Bytes can come as the characters of a text.
      return decoder.decode(
        typeof bytes === 'string'
          ? Uint8Array.from(bytes, (char) => char.charCodeAt(0))
          : Uint8Array.from(bytes),
      )
    },
  },
}
