import type { StoredRow } from '../sheet/data/storedRow'
import { runAtOnce } from '../slices'
import { baselineEntry, cellHashAt, hashCell, isLater, type ProductBaselineEntry } from './baseline'
import { scopeTestOf } from './importScopes'
import { cellAt, columnPositions, type LinkedSheet } from './linkedColumns'
import {
  PRODUCT_COLUMNS,
  QTY_COLUMN,
  type PerProductColumn,
  type ProductColumnKey,
  type ProductRow,
} from './productColumns'
import { productImportScopes, type ProductLink } from './productLink'

export interface ProductDiffCell {
  readonly column: ProductColumnKey
  readonly label: string
  readonly colIndex: number
  readonly local: string
  readonly remote: string
  /** "auto": only the source changed it. "conflict": the user did too. */
  readonly kind: 'auto' | 'conflict'
}

export interface ProductRemovedRow {
  readonly rowId: string
  readonly rowIndex: number
  readonly sku: string
  readonly styleNo: string
  readonly printed: boolean
}

export interface ProductDiffRow extends ProductRemovedRow {
  readonly cells: readonly ProductDiffCell[]
}

export interface ProductDiff {
  readonly modified: readonly ProductDiffRow[]
  readonly added: readonly ProductRow[]
  readonly removed: readonly ProductRemovedRow[]
  /** Cells, not rows. */
  readonly conflictCount: number
  readonly isEmpty: boolean
}

/** Three ways, cell by cell: the product now, the product as the sheet took it, and the sheet. */
export function computeProductDiff(...compared: Parameters<typeof diffInSteps>): ProductDiff {
  return runAtOnce(diffInSteps(...compared))
}

/**
 * Pauses after each row: the snapshot and the sheet may both be large. `dataTime` is that of the local
 * rows, which are older than the sheet's where this computer was away; null: unknown.
 */
export function* diffInSteps(
  link: ProductLink,
  sheet: LinkedSheet,
  remote: readonly ProductRow[],
  printedRowIds: ReadonlySet<string>,
  dataTime: string | null = null,
): Generator<void, ProductDiff> {
  const positions = columnPositions(link.columnKeys, sheet.columns)
  if (positions.sku === null) return diffOf([], [], [])
  // The snapshot may be many times the sheet: it is walked once, and nothing of it is copied.
  const products = new Map<string, ProductRow | null>()
  for (const row of sheet.rows) {
    products.set(cellAt(row, positions.sku), null)
    yield
  }
  const isInScope = scopeTestOf(productImportScopes(link))
  const added: ProductRow[] = []
  for (const product of remote) {
    if (products.has(product.sku)) products.set(product.sku, product)
    else if (isInScope(product) && !baselineEntry(link.baseline, product.sku)) added.push(product)
    yield
  }

  const modified: ProductDiffRow[] = []
  const removed: ProductRemovedRow[] = []
  for (const [rowIndex, row] of sheet.rows.entries()) {
    yield
    const sku = cellAt(row, positions.sku)
    const product = products.get(sku)
    if (product && isAsInSource(row, positions, product)) continue
    const taken = baselineEntry(link.baseline, sku)
    if (!taken || (product && isLater(taken.u, product.updatedAt))) continue
    const styleNo = cellAt(row, positions.styleNo)
    const place = { rowId: row.id, rowIndex, sku, styleNo, printed: printedRowIds.has(row.id) }
    if (!product) {
      // Without its tick it is not printed, and there is nothing left to do.
      const isDue = row.checked && !taken.gone
      if (isDue && (dataTime === null || isLater(dataTime, taken.u))) removed.push(place)
      continue
    }
    const cells = changedCells(row, positions, product, taken)
    if (cells.length > 0) modified.push({ ...place, cells })
  }
  return diffOf(modified, added, removed)
}

/** Holds for nearly all rows, and costs no hash. */
export function isAsInSource(
  row: StoredRow,
  positions: PerProductColumn<number | null>,
  { fields }: ProductRow,
): boolean {
  for (const { key } of PRODUCT_COLUMNS) {
    const colIndex = positions[key]
    if (key !== QTY_COLUMN && colIndex !== null && cellAt(row, colIndex) !== fields[key])
      return false
  }
  return true
}

export function productsBySku(rows: readonly ProductRow[]): Map<string, ProductRow> {
  const products = new Map<string, ProductRow>()
  for (const row of rows) products.set(row.sku, row)
  return products
}

function changedCells(
  row: StoredRow,
  positions: PerProductColumn<number | null>,
  { fields }: ProductRow,
  taken: ProductBaselineEntry,
): ProductDiffCell[] {
  const cells: ProductDiffCell[] = []
  PRODUCT_COLUMNS.forEach(({ key: column, label }, position) => {
    const colIndex = positions[column]
    if (column === QTY_COLUMN || colIndex === null) return
    const [local, remote] = [cellAt(row, colIndex), fields[column]]
    if (local === remote) return
    const takenHash = cellHashAt(taken, position)
    if (hashCell(remote) === takenHash) return
    const kind = hashCell(local) === takenHash ? 'auto' : 'conflict'
    cells.push({ column, label, colIndex, local, remote, kind })
  })
  return cells
}

function diffOf(
  modified: ProductDiffRow[],
  added: ProductRow[],
  removed: ProductRemovedRow[],
): ProductDiff {
  const conflicts = modified.flatMap(({ cells }) => cells).filter(({ kind }) => kind === 'conflict')
  const isEmpty = modified.length + added.length + removed.length === 0
  return { modified, added, removed, conflictCount: conflicts.length, isEmpty }
}
