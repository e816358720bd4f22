/*
 * Freezes what the printed rows said, so that a print record can be read without the sheet.
 * Columns are found once by name or key and rows are indexed by id, then one snapshot is built for
 * each requested id, in the order of the request.
 */
import { scene } from '@/config/scene'
import type { PrintRowSnapshot, SheetColumn } from '../document/records'
import { rowNumberOf } from '../quantity/printRange'

const texts = scene.export.batchSheet

/** Row number and barcode are taken only with a barcode column key, be it the empty one. */
export function snapshotBatchSheetRows(
  columns: readonly Pick<SheetColumn, 'key' | 'name'>[],
  rows: readonly { readonly id: string; readonly cells: readonly string[] }[],
  rowIds: readonly string[],
  barcodeColumnKey?: string,
): PrintRowSnapshot[] {
  const styleIndex = columns.findIndex(({ name }) => name.includes(texts.styleCode))
  const sku = texts.sku.toLowerCase()
  const skuIndex = columns.findIndex(({ name }) => name.toLowerCase().includes(sku))
  const barcodeIndex = columns.findIndex(({ key }) => key === barcodeColumnKey)
  const rowsById = new Map(rows.map(({ id, cells }, index) => [id, { cells, index }]))
  return rowIds.map((rowId) => {
    const row = rowsById.get(rowId)
    // An absent column has index -1 and an absent row is undefined; both end as empty text, so a
    // deleted row still gets its snapshot.
    const cellAt = (index: number) => row?.cells[index] ?? ''
    const snapshot = { rowId, styleCode: cellAt(styleIndex), sku: cellAt(skuIndex) }
    if (!row || barcodeColumnKey === undefined) return snapshot
    return { ...snapshot, rowNumber: rowNumberOf(row.index), barcodeValue: cellAt(barcodeIndex) }
  })
}
