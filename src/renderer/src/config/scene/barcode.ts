import { barcodeSymbologyNames } from './brandWording'

type Symbology = keyof typeof barcodeSymbologyNames

const nameOf = (symbology: Symbology | 'qrcode') =>
  symbology === 'qrcode' ? '二维码' : barcodeSymbologyNames[symbology]

interface SizeRemedy {
  readonly elementName: string
  readonly neededWidthMm: number
  /** Null for bars, which print at any height. */
  readonly neededHeightMm: number | null
  /** The side on which the label has no room for it. */
  readonly narrowLabel: { readonly side: '宽' | '高'; readonly mm: number } | null
}

function remedyText(remedy: SizeRemedy): string {
  const { elementName, neededWidthMm, neededHeightMm, narrowLabel } = remedy
  const height = neededHeightMm === null ? '' : `、${neededHeightMm} 毫米高`
  const needed = `，元素「${elementName}」要有 ${neededWidthMm} 毫米宽${height}`
  if (!narrowLabel) return needed
  const { side, mm } = narrowLabel
  return `${needed}，而标签只有 ${mm} 毫米${side}，放不下。请换更${side}的标签，或改用别的条码类型`
}

export const barcode = {
  symbologyNames: barcodeSymbologyNames,
  invalidTitle: '当前预览数据不能用于这个码制',
  noPreviewRow: '表格里还没有可预览的数据，请先导入数据或填写固定内容。',

  validation: {
    autoCompleteLabel: '自动补齐条码校验位',
    autoCompleteHint: '建议开启：表格只填主体数字时，打印前自动计算最后一位，不改动原表格。',
    issueAtRow: (rowNumber: number, reason: string) => `第 ${rowNumber} 行：${reason}`,

    empty: (symbology: Symbology) => `${nameOf(symbology)} 内容不能为空`,
    digitsOnly: (symbology: Symbology) =>
      `${nameOf(symbology)} 只能填写半角数字，不能含空格、全角数字或其他字符`,
    exactLength: (symbology: Symbology, shortLength: number, fullLength: number) =>
      `${nameOf(symbology)} 必须是 ${shortLength} 位或 ${fullLength} 位数字`,
    checkDigitMismatch: (symbology: Symbology, expectedDigit: number) =>
      `${nameOf(symbology)} 校验位不正确，最后一位应为 ${expectedDigit}`,
    checkDigitRequired: (symbology: Symbology, fullLength: number) =>
      `${nameOf(symbology)} 缺少校验位，请填写完整的 ${fullLength} 位数字，或开启模板的自动补校验位`,
    code39Characters: 'Code39 只能包含半角数字、大写字母、空格和 - . $ / + %',
    gs1Start: 'GS1-128 必须从应用标识符开始，例如 (01)06901234567892',
    gs1Group: 'GS1-128 每段都要写成「(2 至 4 位数字应用标识符)数据」，且数据不能为空',
    gs1Ascii: 'GS1-128 只能使用半角可打印字符，不能含全角字符或换行',
    gs1TooLong: (maxCharacters: number) => `GS1-128 去掉括号后最多 ${maxCharacters} 个字符`,
    gs1FixedLength: (applicationIdentifier: string, length: number) =>
      `GS1-128 应用标识符 (${applicationIdentifier}) 后必须是 ${length} 位数字`,
    gs1CheckDigit: (applicationIdentifier: string, expectedDigit: number) =>
      `GS1-128 应用标识符 (${applicationIdentifier}) 的校验位不正确，最后一位应为 ${expectedDigit}`,
    dataMatrixTooLong: (limit: number, unit: string) =>
      `DataMatrix 内容过长，当前编码方式最多可放 ${limit} ${unit}`,

    moduleTooNarrow: (symbology: Symbology, minDots: number, remedy?: SizeRemedy) =>
      `${nameOf(symbology)} 模块宽度太窄，至少需要 ${minDots} 个打印点${remedy ? remedyText(remedy) : ''}`,
    quietZoneTooNarrow: (symbology: Symbology, minModules: number) =>
      `${nameOf(symbology)} 静区太窄，单侧至少需要 ${minModules} 个模块`,
    barcodeTooNarrow: (symbology: Symbology) =>
      `${nameOf(symbology)} 所在的元素框太窄，请加宽后再打印`,
    barcodeTooShort: (symbology: Symbology, minHeightMm: number) =>
      `${nameOf(symbology)} 高度太低，条高至少需要 ${minHeightMm} 毫米`,
    boxTooLow: (symbology: Symbology) => `${nameOf(symbology)} 所在的元素框太矮，请加高后再打印`,
    cutByEdge: (symbology: Symbology | 'qrcode') =>
      `${nameOf(symbology)} 超出标签边缘，会被切掉一部分而扫不出，请移回标签内、缩小，或缩短内容后再打印`,
  },
}
