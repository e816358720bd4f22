import type { BarcodeSymbology } from '@/core/document/records'
import { barcodeSymbologyNames } from '@/config/scene'
import { EncoderNotLoadedError } from './symbolEncoder'

const CONTENT_RULES: Readonly<Record<BarcodeSymbology, string>> = {
  code128: '含有条码无法表示的字符',
  ean13: '只能是 12 位或 13 位数字，填 13 位时最后一位必须是正确的校验位',
  upca: '只能是 11 位或 12 位数字，填 12 位时最后一位必须是正确的校验位',
  code39: '只能包含数字、大写字母、空格和 - . $ / + % 这几个符号',
  itf14: '只能是 13 位或 14 位数字，填 14 位时最后一位必须是正确的校验位',
  datamatrix: '内容太长或含有无法表示的字符',
  gs1128: '要按「(应用标识符)数据」的格式填写，例如 (01)06901234567892',
}

/** The symbology cannot hold the content. */
export class BarcodeContentError extends Error {
  override readonly name = 'BarcodeContentError'

  constructor(
    readonly symbology: BarcodeSymbology,
    readonly content: string,
    options?: ErrorOptions,
  ) {
    const name = barcodeSymbologyNames[symbology]
    super(`${name} 条码无法表示「${content}」：${CONTENT_RULES[symbology]}`, options)
  }
}

/** A QR Code takes any character, so what its encoder refuses is the length. */
export class QrcodeContentError extends Error {
  override readonly name = 'QrcodeContentError'

  constructor(options?: ErrorOptions) {
    super('二维码的内容太长，放不下。请缩短内容，或降低二维码的纠错等级。', options)
  }
}

export function encodeOrExplain<Answer>(
  symbology: BarcodeSymbology,
  content: string,
  encode: () => Answer,
): Answer {
  return explained(encode, (cause) => new BarcodeContentError(symbology, content, { cause }))
}

export function encodeOrExplainQrcode<Answer>(encode: () => Answer): Answer {
  return explained(encode, (cause) => new QrcodeContentError({ cause }))
}

/** The encoder refuses a content by throwing, in English. */
function explained<Answer>(encode: () => Answer, explain: (cause: unknown) => Error): Answer {
  try {
    return encode()
  } catch (cause) {
    throw cause instanceof EncoderNotLoadedError ? cause : explain(cause)
  }
}
