import { appConfig } from '@/config/appConfig'
import { printRules } from '@/config/printRules'
import type { BarcodeSymbology } from '@/core/document/records'
import { calculateGs1CheckDigit, LENGTHS_WITH_CHECK_DIGIT } from '../gs1CheckDigit'
import { BarcodeCache } from './barcodeCache'
import { encodeOrExplain } from './barcodeContentError'
import { DIGIT_PLACES, type DigitPlace } from './humanText'
import { encodeSymbol, type EncodedRow, type SymbolId } from './symbolEncoder'

export type LinearSymbology = Exclude<BarcodeSymbology, 'datamatrix'>

export interface LinearEncoding {
  /** Widths in modules: bar, space, bar and so on. */
  readonly pattern: readonly number[]
  /** Numbers of the bars, spaces not counted, that reach below the others. */
  readonly guardBars: ReadonlySet<number>
  /** What people read below the bars. */
  readonly text: string
  /** Null where the text is one centred line. */
  readonly digitPlaces: readonly DigitPlace[] | null
}

const SYMBOL_IDS: Readonly<Record<LinearSymbology, SymbolId>> = {
  code128: 'code128',
  ean13: 'ean13',
  upca: 'upca',
  code39: 'code39',
  itf14: 'itf14',
  gs1128: 'gs1-128',
}

const checkedLengths: Partial<Record<LinearSymbology, number>> = LENGTHS_WITH_CHECK_DIGIT

const encodingCache = new BarcodeCache<LinearEncoding>(appConfig.barcodeEncodingCacheLimit)

export function encodeLinear(symbology: LinearSymbology, content: string): LinearEncoding {
  const key = `${symbology}\0${content}`
  const known = encodingCache.get(key)
  if (known) return known
  const encoding = encodeLinearUncached(symbology, content)
  encodingCache.set(key, encoding)
  return encoding
}

function encodeLinearUncached(symbology: LinearSymbology, content: string): LinearEncoding {
  if (symbology === 'code128') {
    const pattern = getBarPattern(content)
    return { pattern, guardBars: new Set(), text: content, digitPlaces: null }
  }
  const id = SYMBOL_IDS[symbology]
  // The encoder makes the guard bars taller only where it expects digits between them.
  const rows = askEncoder(symbology, content, { includetext: true })
  const [row] = rows
  if (rows.length !== 1 || !row?.widths) throw new Error(`条码编码结果不是单行线性码：${id}`)
  if (!row.widths.every((width) => Number.isInteger(width) && width > 0)) {
    throw new Error(`条码编码结果含非整数模块，无法按整数点阵绘制：${id}`)
  }
  const pattern = withoutLastSpace(row.widths)
  const digitPlaces = DIGIT_PLACES[symbology] ?? null
  return {
    pattern: symbology === 'itf14' ? pattern.map(itf14Width) : pattern,
    guardBars: digitPlaces ? tallerBars(row.barHeights ?? []) : new Set(),
    text: withCheckDigit(symbology, content),
    digitPlaces,
  }
}

function getBarPattern(content: string): number[] {
  const pattern = askEncoder('code128', content).flatMap(({ widths }) => {
    if (!widths) throw new Error('条码编码结果不是线性码，无法计算模块总数：code128')
    return widths
  })
  if (pattern.length === 0) throw new Error(`条码编码结果为空，内容：${content}`)
  return pattern
}

function askEncoder(
  symbology: LinearSymbology,
  content: string,
  options?: Readonly<Record<string, boolean>>,
): EncodedRow[] {
  return encodeOrExplain(symbology, content, () => {
    assertRepresentable(symbology, content)
    return encodeSymbol(SYMBOL_IDS[symbology], content, options)
  })
}

/**
 * The encoder is too generous: it draws Chinese in Code 128 as a symbol that scans as garbage,
 * takes digits behind a blank for an add-on symbol and skips the blanks of an ITF-14.
 */
function assertRepresentable(symbology: LinearSymbology, content: string): void {
  const allowed = symbology in checkedLengths ? /^[0-9]*$/ : /^[\0-\x7f]*$/
  if (!allowed.test(content)) throw new Error('The symbology has no such character.')
}

/** The encoder ends ITF-14 and Code 39 with a space that belongs to the quiet zone. */
function withoutLastSpace(widths: readonly number[]): readonly number[] {
  return widths.length % 2 === 0 ? widths.slice(0, -1) : widths
}

function itf14Width(width: number): number {
  return width === 1 ? 1 : printRules.wideBarRatio
}

function tallerBars(heights: readonly number[]): Set<number> {
  const shortest = Math.min(...heights)
  return new Set(heights.flatMap((height, bar) => (height > shortest ? [bar] : [])))
}

function withCheckDigit(symbology: LinearSymbology, content: string): string {
  const isComplete = content.length + 1 !== checkedLengths[symbology]
  return isComplete ? content : content + calculateGs1CheckDigit(content)
}
