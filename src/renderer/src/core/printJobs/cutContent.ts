import { printableTexts } from '@/config/printableTexts'
import { scene } from '@/config/scene'
import type { LabelElement, TextStyle } from '../document/records'
import type { MmSize } from '../geometry/mmRect'
import { elementValue } from '../rendering/barcodeValue'
import { isWithin, textBeyondEdge } from '../rendering/beyondEdge'
import { renderRefusalOf } from '../rendering/renderRefusal'
import { fitTextToBox } from '../rendering/textElement'
import { lostLines } from '../rendering/textFitting'
import { piecePosition } from '../serial/rowOrigin'
import type { LabelPlan } from './planLabels'

/** A text that the label's edge would cut, or of which its box leaves out whole lines. */
export interface CutText {
  readonly elementId: string
  readonly elementName: string
  readonly text: string
  /** As the user counts: the first row with this text. */
  readonly rowNumber: number
  /** For the user. */
  readonly detail: string
}

/** A line break, or one as JSON writes it. */
const LINE_BREAK = /[\r\n]|\\[rn]/

/** What one reads at a glance. */
const TOLD_PLACES = 3

type CheckedPlan = Pick<LabelPlan, 'layout' | 'checkedRows' | 'serial' | 'origins'>

/** Codes are measured by the precheck. The work pauses after each row of an element. */
export function* findCutTexts(plan: CheckedPlan): Generator<void, CutText[]> {
  const { templates, labels } = plan.layout
  const { rows, printableRowIndexes } = plan.checkedRows
  const brokenRows = [...printableRowIndexes].filter((index) =>
    rows[index]?.cells.some((cell) => LINE_BREAK.test(cell)),
  )
  const found: CutText[] = []
  for (const [index, { elements }] of templates.entries()) {
    const label = labels[index]
    for (const element of elements) {
      if (!label || !element.visible) continue
      // A box hides what reaches beyond it, and most boxes lie on the label.
      const isSafe = isWithin(element, label) && !LINE_BREAK.test(JSON.stringify(element.source))
      const rowIndexes = isSafe ? brokenRows : printableRowIndexes
      found.push(...(yield* cutTextsOf(element, label, plan, rowIndexes)))
    }
  }
  return found
}

/** For the user, who may be told what to do about it. */
export function cutContentText(cut: readonly CutText[], advice = ''): string {
  const hidden = Math.max(0, cut.length - TOLD_PLACES)
  return scene.startConcerns.cutContent(cut.slice(0, TOLD_PLACES), hidden, advice)
}

function* cutTextsOf(
  element: LabelElement,
  label: MmSize,
  { checkedRows, origins, serial }: CheckedPlan,
  rowIndexes: Iterable<number>,
): Generator<void, CutText[]> {
  const { id: elementId, name: elementName, type, text: style } = element
  if (!style || (type !== 'text' && type !== 'field')) return []
  const { rows, columns } = checkedRows
  const seen = new Set<string>()
  const found: CutText[] = []
  for (const index of rowIndexes) {
    const [row, origin] = [rows[index], origins[index]]
    if (!row || !origin) continue
    // Between the first and the last piece a serial has its longest number.
    for (const indexInRow of new Set([0, Math.max(0, origin.pieceSpan - 1)])) {
      const position = piecePosition(origin, indexInRow)
      const text = drawnText(element, { row, columns, ...serial, ...position })
      if (seen.has(text)) continue
      seen.add(text)
      const detail = detailOf(text, element, style, label)
      if (detail) found.push({ elementId, elementName, text, rowNumber: row.rowNumber, detail })
    }
    yield
  }
  return found
}

function detailOf(text: string, element: LabelElement, style: TextStyle, label: MmSize) {
  // Measuring is slow, and a single line that is too long may end in "…".
  if (isWithin(element, label) && !LINE_BREAK.test(text)) return null
  const fitted = fitTextToBox(text, element, style)
  const left = textBeyondEdge(fitted, element, style, label)
  if (left !== null) return printableTexts.textBeyondEdge(inShort(text), inShort(left))
  const lost = lostLines(text, fitted)
  return lost[0] ? printableTexts.linesLost(inShort(lost[0]), lost.length) : null
}

/** What no label can show ends the start, which then names the row. */
function drawnText(element: LabelElement, context: Parameters<typeof elementValue>[1]): string {
  try {
    return elementValue(element, context).value
  } catch (error) {
    if (renderRefusalOf(error) === null) throw error
    return ''
  }
}

/** Enough to know it by. */
const TOLD_LENGTH = 30

function inShort(text: string): string {
  const line = text.replaceAll(/\s+/g, ' ')
  return line.length > TOLD_LENGTH ? `${line.slice(0, TOLD_LENGTH)}…` : line
}
