import type { StoredRow } from '../sheet/data/storedRow'
import {
  baselineEntry,
  baselineOf,
  cellHashAt,
  withLaterRow,
  type ProductBaseline,
  type ProductBaselineEntry,
} from './baseline'
import { dataAge } from './dataAge'
import { cellAt, columnPositions, type LinkedSheet } from './linkedColumns'
import {
  PRODUCT_COLUMNS,
  QTY_COLUMN,
  type PerProductColumn,
  type ProductColumn,
  type ProductRow,
} from './productColumns'
import type { ProductLink } from './productLink'

/** A product that is not as the sheet took it, and its rows. */
interface ProductNews {
  readonly taken: ProductBaselineEntry
  readonly product: ProductRow
  readonly rows: StoredRow[]
}

/** Products are held against the sheet again and again, and most have not changed. */
const entries = new WeakMap<ProductRow, ProductBaselineEntry>()

/**
 * The link's baseline, once the sheet has been held against the source: a text that both have is the
 * source's from then on, whoever wrote it first. Else nobody would hear when the source changes it.
 */
export function* agreedBaseline(
  link: ProductLink,
  sheet: LinkedSheet,
  remote: readonly ProductRow[],
  dataTime: string | null,
): Generator<void, ProductBaseline> {
  const { isOutdated } = dataAge(link, dataTime)
  const news = new Map<string, ProductNews>()
  for (const product of remote) {
    yield
    const taken = baselineEntry(link.baseline, product.sku)
    if (!taken || isSame(taken, entryOf(product)) || isOutdated(product)) continue
    news.set(product.sku, { taken, product, rows: [] })
  }
  if (news.size === 0) return link.baseline
  const positions = columnPositions(link.columnKeys, sheet.columns)
  for (const row of sheet.rows) {
    yield
    news.get(cellAt(row, positions.sku))?.rows.push(row)
  }
  const agreed: [string, ProductBaselineEntry][] = []
  for (const [sku, found] of news) {
    yield
    const { taken, rows } = found
    const next = rows.length > 0 ? agreedEntry(found, positions) : taken
    if (!isSame(taken, next)) agreed.push([sku, next])
  }
  return agreed.length > 0 ? { ...link.baseline, ...Object.fromEntries(agreed) } : link.baseline
}

function entryOf(product: ProductRow): ProductBaselineEntry {
  const known = entries.get(product) ?? baselineOf(product)
  entries.set(product, known)
  return known
}

function agreedEntry(
  { taken, product, rows }: ProductNews,
  positions: PerProductColumn<number | null>,
): ProductBaselineEntry {
  const { h, l = [] } = taken
  const { u, h: source } = entryOf(product)
  const isIn = (row: StoredRow, { key }: ProductColumn) =>
    key === QTY_COLUMN ||
    (positions[key] !== null && cellAt(row, positions[key]) === product.fields[key])
  const take = (hashes: string, isTaken: (column: ProductColumn) => boolean) =>
    PRODUCT_COLUMNS.map((column, position) =>
      cellHashAt(isTaken(column) ? source : hashes, position),
    ).join('')
  const isInAll = (column: ProductColumn) => rows.every((row) => isIn(row, column))
  const isInSome = (column: ProductColumn) => rows.some((row) => isIn(row, column))
  const inAll = { u, h: take(h, isInAll), l: l.map((hashes) => take(hashes, isInAll)) }
  const next = withLaterRow(inAll, { u, h: take(h, isInSome) })
  // With nothing agreed, the product's news is still to be taken.
  return next.h !== source && isSame({ ...next, u: taken.u }, taken) ? taken : next
}

function isSame(left: ProductBaselineEntry, right: ProductBaselineEntry): boolean {
  return left.u === right.u && left.h === right.h && left.l?.join() === right.l?.join()
}
