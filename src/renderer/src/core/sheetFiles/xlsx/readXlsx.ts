import { parse_zip as readArchive, read, type ParsingOptions, type WorkBook } from '@e965/xlsx'
import { SHARED_TEXTS, withFirstRows } from './firstRows'
import { unzip, type ArchivePart } from './unzip'

declare module '@e965/xlsx' {
  /** Reads an archive that is unpacked already. */
  export function parse_zip(
    archive: {
      FullPaths: readonly string[]
      FileIndex: readonly { name: string; type: 2; content: Uint8Array }[]
    },
    options: ParsingOptions,
  ): WorkBook
}

/** Throws when the bytes are no whole workbook. */
export async function readXlsx(bytes: Uint8Array, options: ParsingOptions): Promise<WorkBook> {
  const parts = await unzip(bytes)
  if (!parts) return read(bytes, { ...options, type: 'array' })
  const wanted = options.sheetRows ? withFirstRows(parts, options.sheetRows) : parts
  const plain = wanted.map(withoutFormats)
  return readArchive(
    {
      FullPaths: plain.map(({ path }) => path),
      FileIndex: plain.map(({ path, content }) => ({ name: path, type: 2, content })),
    },
    options,
  )
}

const FORMATS = /<rPr>.*?<\/rPr>|<rPr\/>|<rPh .*?<\/rPh>|<phoneticPr[^>]*>|<\/?r>|<t\/>/gs
const TEXT_BORDERS = /<\/t>\s*<t(?: [^>]*)?>/g

/**
 * Some programs write every change of script within a cell as a format of its own, ten times as
 * long as the text.
 */
function withoutFormats(part: ArchivePart): ArchivePart {
  if (!SHARED_TEXTS.test(part.path)) return part
  const xml = new TextDecoder().decode(part.content)
  const plain = xml.replaceAll(FORMATS, '').replaceAll(TEXT_BORDERS, '')
  return { ...part, content: new TextEncoder().encode(plain) }
}
