import { indexToColumnKey } from '../document/columnKeys'
import type { ColumnMatch } from '../sheet/data/matchColumns'
import type { StoredRow } from '../sheet/data/storedRow'
import { baselineEntry, isLater } from './baseline'
import type { ProductImportScope } from './importScopes'
import { cellAt, columnPositions, type LinkedSheet } from './linkedColumns'
import { perProductColumn, PRODUCT_COLUMNS, type ProductRow } from './productColumns'
import { isAsInSource } from './productDiff'
import { productImportScopes, type ProductColumnKeys, type ProductLink } from './productLink'

export function loadableSheet(rows: readonly ProductRow[]) {
  return {
    columnNames: PRODUCT_COLUMNS.map(({ label }) => label),
    rows: rows.map(({ fields }) => PRODUCT_COLUMNS.map(({ key }) => fields[key])),
  }
}

/**
 * What stays known when these products replace the sheet: the rows that it has already, each once, and
 * which of them were printed with other texts.
 */
export function keptRows(
  products: readonly ProductRow[],
  { columns, rows }: LinkedSheet,
  { columnKeys, reprintSkus }: ProductLink,
  printedRowIds: ReadonlySet<string>,
) {
  const positions = columnPositions(columnKeys, columns)
  const held = new Map<string, StoredRow[]>(products.map(({ sku }) => [sku, []]))
  for (const row of rows) held.get(cellAt(row, positions.sku))?.push(row)
  const due = new Set(reprintSkus)
  const kept = products.map((product) => {
    const row = held.get(product.sku)?.shift()
    const isPrinted = row !== undefined && printedRowIds.has(row.id)
    if (isPrinted && !isAsInSource(row, positions, product)) due.add(product.sku)
    return row?.id
  })
  return { rowIds: kept, reprintSkus: [...due].filter((sku) => held.has(sku)) }
}

/** Where an import put the product columns: those that it did not match follow the kept ones. */
export function importedColumnKeys(
  match: ColumnMatch | undefined,
  keptColumnCount: number,
): ProductColumnKeys {
  let nextNew = keptColumnCount
  return perProductColumn((_, position) =>
    indexToColumnKey(match?.mapping[position]?.existingIndex ?? nextNew++),
  )
}

/**
 * The link of a sheet that had `previous` and took the rows of `fresh` below its own. Of a product in
 * `heldSkus`, which it has twice now, the older texts count: only so is their new price offered.
 */
export function extendLink(
  previous: ProductLink,
  fresh: ProductLink,
  addedScopes: readonly ProductImportScope[],
  heldSkus: ReadonlySet<string>,
): ProductLink {
  const [before, added] = [previous.scopeStyleNos, fresh.scopeStyleNos]
  const taken = Object.entries(fresh.baseline).map(([sku, entry]) => {
    const held = heldSkus.has(sku) ? baselineEntry(previous.baseline, sku) : null
    if (!held) return [sku, entry] as const
    const [older, newer] = isLater(held.u, entry.u) ? [entry, held] : [held, entry]
    return [sku, { u: newer.u, h: older.h }] as const
  })
  return {
    ...fresh,
    scopeStyleNos: before && added && [...new Set([...before, ...added])],
    importScopes: [...productImportScopes(previous), ...addedScopes],
    baseline: { ...previous.baseline, ...Object.fromEntries(taken) },
    reprintSkus: previous.reprintSkus,
  }
}
