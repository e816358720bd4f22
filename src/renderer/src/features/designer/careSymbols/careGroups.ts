/**
 * Builds a fixed table of care symbols when the module loads, each drawn from shared SVG fragments
 * such as a tub, an iron or a cross. The fragments carry no stroke settings of their own; they
 * rely on the enclosing group that composeCareSymbols.ts puts around them. Ids are looked up there
 * across the groups, so an id has to stay unique.
 */
export interface CareSymbol {
  readonly id: string
  readonly label: string
  /** SVG elements in a cell of 32 × 32 units. */
  readonly graphic: string
}

interface CareGroup {
  readonly label: string
  /**
   * The order matters: if several options of a group are chosen, the first one listed here is
   * taken.
   */
  readonly options: readonly CareSymbol[]
}

const stroke = (path: string) => `<path d="${path}"/>`
/**
 * Sets its own fill and switches the stroke off, since the surrounding group draws outlines
 * without a fill.
 */
const dot = (x: number) => `<circle cx="${x}" cy="21" r="1.55" fill="#000" stroke="none"/>`
const temperature = (degrees: number) =>
  `<text x="16" y="22.5" text-anchor="middle" font-family="Arial, sans-serif" font-size="10" font-weight="700" fill="#000" stroke="none">${degrees}</text>`

const WASHTUB = stroke('M2 7L6 26H26L30 7M3 11Q6 15 9 11Q12 7 15 11Q18 15 21 11Q24 7 27 11L29 12')
const TRIANGLE = stroke('M16 4L29 27H3Z')
const SQUARE = stroke('M5 4H27V26H5Z')
const SHADE = stroke('M5 13L14 4')
const HANGING = stroke('M16 9V21')
const FLAT = stroke('M10 15H22')
const IRON = stroke('M8 8H22Q25 8 26 12L29 25H3L6 17H27')
const CIRCLE = '<circle cx="16" cy="15" r="11"/>'
const LETTER_P = stroke('M14 21V9H18A3.5 3.5 0 0 1 18 16H14')
const CROSS = stroke('M3 4L29 27M29 4L3 27')
/**
 * The bar at y 30 lies below the tub and the circle, which both end at 26, and still fits within
 * the cell of 32.
 */
const GENTLE = stroke('M6 30H26')
/**
 * The water line is left open between x 9 and 23 to make room for the hand, which the other
 * strokes draw.
 */
const HAND_WASH = [
  stroke('M2 8L6 26H26L30 8M4 13Q6 11 9 13M23 13Q25 15 28 13'),
  stroke('M12 3L13 8L9.5 13A1.2 1.2 0 0 0 11.5 14.4L13 12.4'),
  stroke('M13 12.4V21A1.3 1.3 0 0 0 15.6 21V16M15.6 16V22A1.3 1.3 0 0 0 18.2 22V16'),
  stroke('M18.2 16V20A1.3 1.3 0 0 0 20.8 20V15M20.8 15V17A1.2 1.2 0 0 0 23.2 17V11L21.2 3'),
].join('')

/** A subset of ISO 3758. The order of the groups is that of the symbols on a label. */
export const CARE_GROUPS: readonly CareGroup[] = [
  {
    label: '水洗',
    options: [
      symbol('A1', '最高洗涤温度 40℃', WASHTUB, temperature(40)),
      symbol('A2', '最高洗涤温度 40℃，缓和洗', WASHTUB, temperature(40), GENTLE),
      symbol('A3', '最高洗涤温度 30℃', WASHTUB, temperature(30)),
      symbol('A4', '最高洗涤温度 30℃，缓和洗', WASHTUB, temperature(30), GENTLE),
      symbol('A5', '手洗，最高洗涤温度 40℃', HAND_WASH),
      symbol('A6', '不可水洗', WASHTUB, CROSS),
    ],
  },
  { label: '漂白', options: [symbol('B1', '不可漂白', TRIANGLE, CROSS)] },
  {
    label: '干燥',
    options: [
      symbol('D1', '悬挂晾干', SQUARE, HANGING),
      symbol('D2', '平摊晾干', SQUARE, FLAT),
      symbol('D3', '在阴凉处悬挂晾干', SQUARE, SHADE, HANGING),
      symbol('D4', '在阴凉处平摊晾干', SQUARE, SHADE, FLAT),
    ],
  },
  {
    label: '熨烫',
    options: [
      symbol('E1', '熨斗底板最高温度 150℃', IRON, dot(14), dot(20)),
      symbol('E2', '熨斗底板最高温度 110℃', IRON, dot(17)),
      symbol('E3', '不可熨烫', IRON, CROSS),
    ],
  },
  {
    label: '干洗',
    options: [
      symbol('F1', '常规干洗', CIRCLE, LETTER_P),
      symbol('F2', '缓和干洗', CIRCLE, LETTER_P, GENTLE),
      symbol('F3', '不可干洗', CIRCLE, CROSS),
    ],
  },
]

/**
 * Has to remain a function declaration: the table above calls it while the module loads, which
 * works because declarations are hoisted. Parts are painted in the order given, so a cross passed
 * last lies on top.
 */
function symbol(id: string, label: string, ...parts: string[]): CareSymbol {
  return { id, label, graphic: parts.join('') }
}
