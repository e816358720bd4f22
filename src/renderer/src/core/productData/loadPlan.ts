import { indexToColumnKey } from '../document/columnKeys'
import type { ColumnMatch } from '../sheet/data/matchColumns'
import { laterOf } from './dataAge'
import { baselineEntry, withLaterRow, type ProductBaseline } from './baseline'
import type { ProductImportScope } from './importScopes'
import { perProductColumn, PRODUCT_COLUMNS, type ProductRow } from './productColumns'
import { productImportScopes, type ProductColumnKeys, type ProductLink } from './productLink'

export function loadableSheet(rows: readonly ProductRow[]) {
  return {
    columnNames: PRODUCT_COLUMNS.map(({ label }) => label),
    rows: rows.map(({ fields }) => PRODUCT_COLUMNS.map(({ key }) => fields[key])),
  }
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
 * The link of a sheet that had `previous`, with rows as in `held`, and took those of `fresh` below
 * them. Of a product that it had already, the older row counts: only so is its new price offered.
 */
export function extendLink(
  previous: ProductLink,
  fresh: ProductLink,
  addedScopes: readonly ProductImportScope[],
  held: ProductBaseline,
): ProductLink {
  const [before, added] = [previous.scopeStyleNos, fresh.scopeStyleNos]
  const older = Object.entries(held).map(([sku, taken]) => {
    const newer = baselineEntry(fresh.baseline, sku)
    return [sku, newer ? withLaterRow(taken, newer) : taken] as const
  })
  return {
    ...fresh,
    scopeStyleNos: before && added && [...new Set([...before, ...added])],
    importScopes: [...productImportScopes(previous), ...addedScopes],
    baseline: { ...previous.baseline, ...fresh.baseline, ...Object.fromEntries(older) },
    dataTime: laterOf(previous.dataTime, fresh.dataTime),
    reprintSkus: previous.reprintSkus,
  }
}
