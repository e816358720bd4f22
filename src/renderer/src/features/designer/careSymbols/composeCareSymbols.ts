/*
 * Composes the chosen care symbols into one SVG document, either as a row of bare symbols or as a
 * list with their texts. It picks the symbols, derives the size from their number, and places each
 * by its index. The preview of a single symbol uses the same SVG frame, so both look alike.
 */
import { CARE_GROUPS, type CareSymbol } from './careGroups'

export type CareLayout = 'horizontal' | 'vertical'

/** Sizes in the units of its SVG document. */
export interface CareStrip {
  readonly svg: string
  readonly width: number
  readonly height: number
  readonly ids: readonly string[]
}

const CELL = 32
const GAP = 4
const PITCH = CELL + GAP
/** A symbol and the longest of the texts. */
const LIST_WIDTH = 200

/** At most one symbol of each group, in the order of the groups. */
export function composeCareSymbols(
  chosenIds: ReadonlySet<string>,
  layout: CareLayout,
): CareStrip | null {
  // The empty array makes flatMap drop a group without a choice; ids that no group knows are
  // ignored.
  const symbols = CARE_GROUPS.flatMap(
    ({ options }) => options.find(({ id }) => chosenIds.has(id)) ?? [],
  )
  if (symbols.length === 0) return null
  // The last symbol needs no gap after it: three take 3 × 36 − 4 = 104 units.
  const length = symbols.length * PITCH - GAP
  const [width, height] = layout === 'horizontal' ? [length, CELL] : [LIST_WIDTH, length]
  const content = symbols.map(layout === 'horizontal' ? stripCell : listRow).join('')
  return { svg: careSvg(content, width, height), width, height, ids: symbols.map(({ id }) => id) }
}

export function carePreview({ graphic }: CareSymbol): string {
  return careSvgUrl(careSvg(graphic, CELL, CELL))
}

export function careSvgUrl(svg: string): string {
  // Encoding is needed because a bare # in the colours would start a URL fragment and cut the
  // picture off.
  return `data:image/svg+xml;charset=utf-8,${encodeURIComponent(svg)}`
}

function stripCell({ graphic }: CareSymbol, index: number): string {
  return `<g transform="translate(${index * PITCH} 0)">${graphic}</g>`
}

function listRow({ graphic, label }: CareSymbol, index: number): string {
  // The text starts at 38, which is 6 units to the right of the cell.
  const text = `<text x="38" y="21" font-family="sans-serif" font-size="12" fill="#000" stroke="none">${label}</text>`
  return `<g transform="translate(0 ${index * PITCH})">${graphic}${text}</g>`
}

function careSvg(content: string, width: number, height: number): string {
  return [
    `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}">`,
    '<g fill="none" stroke="#000" stroke-width="2" stroke-linecap="round" stroke-linejoin="round">',
    content,
    '</g></svg>',
  ].join('')
}
