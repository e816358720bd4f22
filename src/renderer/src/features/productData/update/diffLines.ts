import { productTexts } from '@/config/productTexts'
import type { ProductRow } from '@/core/productData/productColumns'
import type { ProductDiff, ProductDiffCell, ProductDiffRow } from '@/core/productData/productDiff'

const joined = (...parts: string[]) => parts.join(' · ')

export function rowTitle({ styleNo, sku }: { styleNo: string; sku: string }): string {
  return joined(styleNo, sku)
}

export function productLine({ sku, fields }: ProductRow): string {
  return joined(fields.styleNo, fields.productName, fields.color, fields.size, sku)
}

export function cellLine({ kind, label, local, remote }: ProductDiffCell): string {
  const { change, conflict, emptyCell } = productTexts.update
  return (kind === 'auto' ? change : conflict)(label, local || emptyCell, remote || emptyCell)
}

/** The rows that have cells of this kind, with those cells only. */
export function rowsWith(diff: ProductDiff, kind: ProductDiffCell['kind']): ProductDiffRow[] {
  return diff.modified
    .map((row) => ({ ...row, cells: row.cells.filter((cell) => cell.kind === kind) }))
    .filter(({ cells }) => cells.length > 0)
}

export function updateOptionsOf({ modified, added, removed }: ProductDiff) {
  const labels = new Map<string, string>()
  for (const row of modified) labels.set(row.sku, rowTitle(row))
  for (const { sku, fields } of added) {
    labels.set(sku, joined(fields.styleNo, fields.productName, sku))
  }
  for (const row of removed) labels.set(row.sku, rowTitle(row))
  return [...labels].map(([value, label]) => ({ value, label }))
}
