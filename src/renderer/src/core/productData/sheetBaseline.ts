import {
  baselineEntry,
  cellHashAt,
  cellHashesOf,
  hashCell,
  withLaterRow,
  type ProductBaseline,
  type ProductBaselineEntry,
} from './baseline'
import { cellAt, columnPositions, type LinkedSheet } from './linkedColumns'
import { PRODUCT_COLUMNS, type PerProductColumn } from './productColumns'
import type { ProductLink } from './productLink'

const BLANK = hashCell('')
const NO_PRODUCTS = { scopeStyleNos: [], importScopes: undefined, baseline: {}, reprintSkus: [] }

/** What the linked rows have of their products: nothing where the sheet has lost the column. */
export function sheetBaseline({ columnKeys, baseline }: ProductLink, sheet: LinkedSheet) {
  const positions = columnPositions(columnKeys, sheet.columns)
  const isWhole = PRODUCT_COLUMNS.every(({ key }) => positions[key] !== null)
  const entries = new Map<string, ProductBaselineEntry>()
  for (const row of sheet.rows) {
    const sku = cellAt(row, positions.sku)
    const taken = baselineEntry(baseline, sku)
    if (taken && !entries.has(sku))
      entries.set(sku, isWhole ? taken : withoutLost(taken, positions))
  }
  return Object.fromEntries(entries)
}

function withoutLost(
  taken: ProductBaselineEntry,
  positions: PerProductColumn<number | null>,
): ProductBaselineEntry {
  const hashes = PRODUCT_COLUMNS.map(({ key }, position) =>
    positions[key] === null ? BLANK : cellHashAt(taken.h, position),
  )
  return { ...taken, h: hashes.join('') }
}

/**
 * The link after an undo or a redo that brought back the sheet which `then` described; null: one
 * without products. Rows that were appended past the history have stayed, as `now` has them.
 */
export function linkAfterReplay(
  then: ProductLink | null,
  now: ProductLink,
  sheet: LinkedSheet,
): ProductLink {
  const link = then ?? { ...now, ...NO_PRODUCTS }
  const takenLater = productsTakenLater(link.baseline, now, sheet)
  const stayed = Object.entries(sheetBaseline(now, sheet)).flatMap(([sku, entry]) => {
    const taken = baselineEntry(link.baseline, sku)
    if (!taken) return [[sku, entry] as const]
    if (takenLater.has(sku)) return [[sku, withLaterRow(taken, entry)] as const]
    // With the same cells only the user may know more by now: that the product is gone.
    const { u, h } = entry
    return taken.h === h && taken.u !== u ? [[sku, { ...taken, u }] as const] : []
  })
  const baseline =
    stayed.length > 0 ? { ...link.baseline, ...Object.fromEntries(stayed) } : link.baseline
  return { ...link, columnKeys: now.columnKeys, ignoredVersion: null, baseline }
}

/** Those of which a row holds a text that `then` does not know: it came when the product came back. */
function productsTakenLater(
  then: ProductBaseline,
  { columnKeys, baseline }: ProductLink,
  sheet: LinkedSheet,
): Set<string> {
  const positions = columnPositions(columnKeys, sheet.columns)
  const found = new Set<string>()
  for (const row of sheet.rows) {
    const sku = cellAt(row, positions.sku)
    const [taken, entry] = [baselineEntry(then, sku), baselineEntry(baseline, sku)]
    if (!taken || !entry || (taken.h === entry.h && !entry.l)) continue
    const isLater = PRODUCT_COLUMNS.some(({ key }, position) => {
      const known = cellHashesOf(taken, position)
      const others = cellHashesOf(entry, position).filter((hash) => !known.includes(hash))
      return others.length > 0 && others.includes(hashCell(cellAt(row, positions[key])))
    })
    if (isLater) found.add(sku)
  }
  return found
}
