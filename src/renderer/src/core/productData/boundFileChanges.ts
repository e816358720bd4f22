import { letterColumns } from '../document/letterColumns'
import type { Project, ProjectMeta, SheetRow } from '../document/records'
import { baselineEntry, type ProductBaseline } from './baseline'
import { parseProductLink, type ProductLink } from './productLink'

/** Rows and products that a page takes over without a stop. */
const PIECE = 1000

const ORDINARY = { configurable: true, enumerable: true, writable: true }

export interface PlacedRow {
  readonly rowIndex: number
  readonly row: SheetRow
}

/** What an update does to a project, for the page that has it open: a whole file would stop it. */
export interface BoundFileChanges {
  readonly meta: ProjectMeta
  readonly productAutoSync: unknown
  /** Its baseline holds only what is new there. */
  readonly link: ProductLink
  /** Changed ones, and behind them the new ones. */
  readonly rows: readonly PlacedRow[]
}

export function changesBetween(before: Project, after: Project): BoundFileChanges {
  const { meta, sheet, productAutoSync, productData } = letterColumns(after)
  const link = parseProductLink(productData)
  if (!link) throw new TypeError('An update leaves a product link')
  const known = parseProductLink(before.productData)?.baseline ?? {}
  const isNew = ([sku, entry]: [string, unknown]) => !isSame(baselineEntry(known, sku), entry)
  return {
    meta,
    productAutoSync,
    link: {
      ...link,
      baseline: Object.fromEntries(Object.entries(link.baseline).filter(isNew)),
    },
    rows: sheet.rows.flatMap((row, rowIndex) =>
      isSame(before.sheet.rows[rowIndex], row) ? [] : { rowIndex, row },
    ),
  }
}

/** Each piece has the form of the whole. */
export function inPieces(changes: BoundFileChanges): BoundFileChanges[] {
  const { rows, link } = changes
  const products = Object.entries(link.baseline)
  const pieceCount = Math.max(1, Math.ceil(Math.max(rows.length, products.length) / PIECE))
  return Array.from({ length: pieceCount }, (_, index) => {
    const [start, end] = [index * PIECE, (index + 1) * PIECE]
    const baseline = Object.fromEntries(products.slice(start, end))
    return { ...changes, rows: rows.slice(start, end), link: { ...link, baseline } }
  })
}

/** With the whole baseline: the present one and what is new. It pauses after each product. */
export function* joinPieces(
  pieces: readonly BoundFileChanges[],
  present: ProductBaseline = {},
): Generator<void, BoundFileChanges> {
  const [first] = pieces
  if (!first) throw new TypeError('An update has at least one piece')
  const baseline: ProductBaseline = {}
  for (const part of [present, ...pieces.map(({ link }) => link.baseline)]) {
    for (const sku in part) {
      // An assignment would not take every foreign text for a name.
      const value = baselineEntry(part, sku)
      Object.defineProperty(baseline, sku, { value, ...ORDINARY })
      yield
    }
  }
  return {
    ...first,
    link: { ...first.link, baseline },
    rows: pieces.flatMap(({ rows }) => rows),
  }
}

/** Both were read in the same way, so their members are in the same order. */
function isSame(left: unknown, right: unknown): boolean {
  return JSON.stringify(left) === JSON.stringify(right)
}
