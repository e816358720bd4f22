import type { LabelElement, TextStyle } from '../document/records'
import { printableTexts } from '@/config/printableTexts'
import { printRules } from '@/config/printRules'
import { isKnownElement } from '../elements/isKnownElement'
import { overhang, type MmSize } from '../geometry/mmRect'
import { elementValue } from '../rendering/barcodeValue'
import { hasMatrixText, isMatrixTextLeftOut } from '../rendering/barcodes/matrixText'
import { shapeBeyondEdge } from '../rendering/beyondEdge'
import { renderRefusalOf } from '../rendering/renderRefusal'
import { MM_PER_PT } from '../rendering/textFitting'
import { cutsOfText, fitTextToBox } from '../rendering/textElement'
import { piecePosition } from '../serial/rowOrigin'
import type { LabelPlan } from './planLabels'

/** An element that would come out less than whole. */
interface CutElement {
  readonly elementId: string
  readonly elementName: string
  /** As the user counts: the first row where it is so. */
  readonly rowNumber: number
  /** For the user. */
  readonly detail: string
}

type CheckedPlan = Pick<LabelPlan, 'layout' | 'checkedRows' | 'serial' | 'origins'>

/** Codes are measured by the precheck. The work pauses after each row of an element. */
export function* findCutElements(plan: CheckedPlan): Generator<void, CutElement[]> {
  const { templates, labels } = plan.layout
  const found: CutElement[] = []
  for (const [index, { elements }] of templates.entries()) {
    const label = labels[index]
    if (!label) continue
    for (const element of elements) {
      if (!element.visible || !isKnownElement(element)) continue
      const cut = yield* findCut(element, label, plan)
      if (cut) found.push({ elementId: element.id, elementName: element.name, ...cut })
    }
  }
  return found
}

function* findCut(
  element: LabelElement,
  label: MmSize,
  { checkedRows, origins, serial }: CheckedPlan,
): Generator<void, Pick<CutElement, 'rowNumber' | 'detail'> | null> {
  const { rows, printableRowIndexes, columns } = checkedRows
  const shape = shapeBeyondEdge(element, label)
  const [first] = printableRowIndexes
  if (shape !== null) return { detail: shape, rowNumber: rows[first ?? 0]?.rowNumber ?? 0 }
  const lossOf = lossFinder(element, label)
  if (!lossOf) return null
  const seen = new Set<string>()
  for (const index of printableRowIndexes) {
    const [row, origin] = [rows[index], origins[index]]
    if (!row || !origin) continue
    // Between the first and the last piece a serial has its longest number.
    for (const indexInRow of new Set([0, Math.max(0, origin.pieceSpan - 1)])) {
      const position = piecePosition(origin, indexInRow)
      const value = drawnText(element, { row, columns, ...serial, ...position })
      if (value === null || seen.has(value)) continue
      seen.add(value)
      const detail = lossOf(value)
      if (detail !== null) return { detail, rowNumber: row.rowNumber }
    }
    yield
  }
  return null
}

/** For an element with a text: what a label would lose of it, for the user. */
function lossFinder(
  element: LabelElement,
  label: MmSize,
): ((text: string) => string | null) | null {
  const { type, text: style } = element
  if (hasMatrixText(element)) {
    return (text) =>
      isMatrixTextLeftOut(element, text) ? printableTexts.matrixTextLeftOut(inShort(text)) : null
  }
  if (!style || (type !== 'text' && type !== 'field')) return null
  return (text) => {
    if (surelyFits(text, element, style, label)) return null
    const [cut] = cutsOfText(fitTextToBox(text, element, style), element, style, label)
    if (!cut) return null
    const tell =
      cut.kind === 'beyond-edge' ? printableTexts.textBeyondEdge : printableTexts.textTruncated
    return tell(inShort(text), inShort(cut.left))
  }
}

/** Null where nothing is drawn. What no label can show ends the start, which then names the row. */
function drawnText(element: LabelElement, context: Parameters<typeof elementValue>[1]) {
  try {
    const { raw, value } = elementValue(element, context)
    if (raw === '') return null
    return element.type === 'barcode' ? raw : value
  } catch (error) {
    if (renderRefusalOf(error) === null) throw error
    return null
  }
}

/** Enough to know it by. */
const TOLD_LENGTH = 30

function inShort(text: string): string {
  const line = text.replaceAll(/\s+/g, ' ')
  return line.length > TOLD_LENGTH ? `${line.slice(0, TOLD_LENGTH)}…` : line
}

/** Characters of which none is wider than high by more than a quarter, in whatever font. */
const PLAIN = /^[\x20-\x7e\u3000-\u303f\u4e00-\u9fff\uff00-\uff5e]*$/
const WIDEST_EM = 1.25

/** Measuring takes so long that a large sheet would keep its user waiting. Most texts need none. */
function surelyFits(
  text: string,
  { x, y, width, height }: LabelElement,
  style: TextStyle,
  label: MmSize,
): boolean {
  if (!PLAIN.test(text)) return false
  const { fontSize, lineHeight, letterSpacing, overflow, minFontSize, align } = style
  const widthAt = (size: number) => text.length * (size * WIDEST_EM + letterSpacing) * MM_PER_PT
  const smallest = Math.min(fontSize, Math.max(minFontSize, printRules.minFontSize))
  const size = overflow === 'shrink' ? smallest : fontSize
  if (widthAt(size) > width || size * lineHeight * MM_PER_PT > height) return false
  const reach = Math.min(width, widthAt(fontSize))
  const lead = { left: 0, justify: 0, center: 0.5, right: 1 }[align]
  return overhang({ x: x + (width - reach) * lead, y, width: reach, height }, label) <= 0
}
