/*
 * Turns the differences between a sheet and the product source into a plan of edits, and changes
 * neither itself. A request goes through the diff, is narrowed to the selected SKUs, and then
 * yields cell patches, rows to append, rows to untick and the link to store next. The new baseline
 * is built from the same narrowed changes, so a product that was left out keeps its old hashes.
 */
import { baselineOf, type ProductBaseline } from './baseline'
import { columnPositions, type LinkedSheet } from './linkedColumns'
import { PRODUCT_COLUMNS, type ProductColumnKey, type ProductRow } from './productColumns'
import { computeProductDiff, productsBySku } from './productDiff'
import type { ProductLink } from './productLink'

export type ConflictChoice = 'local' | 'remote'

/** By `conflictKey`. A conflict without an entry keeps what the user typed. */
export type ConflictChoices = ReadonlyMap<string, ConflictChoice>

interface ProductApplySummary {
  /**
   * Counts rows with differences, also those where each conflict stays local and no cell is
   * patched.
   */
  readonly modifiedRows: number
  readonly changedCells: number
  readonly added: number
  readonly removed: number
  readonly keptLocal: number
  /**
   * SKUs still due from earlier updates are included.
   */
  readonly reprint: number
}

export interface ProductApplyPlan {
  readonly cellPatches: readonly { rowIndex: number; colIndex: number; value: string }[]
  /** As wide as the sheet. */
  readonly newRows: readonly string[][]
  readonly uncheckRowIndexes: readonly number[]
  /** To be stored once all the rest has been done. */
  readonly nextLink: ProductLink
  readonly summary: ProductApplySummary
}

interface ApplyRequest {
  readonly link: ProductLink
  readonly sheet: LinkedSheet
  readonly remote: readonly ProductRow[]
  readonly printedRowIds: ReadonlySet<string>
  readonly remoteVersion: string | null
  readonly dataTime: string | null
  readonly choices?: ConflictChoices
  /** Null: all. The others stay in the diff for later. */
  readonly selectedSkus?: ReadonlySet<string> | null
}

/**
 * Keyed by row and not by SKU, so two rows of one product can be decided differently. Row `r1` and
 * column `sku` give `r1|sku`; `choices` has to be filled with keys of this form.
 */
export function conflictKey(rowId: string, column: ProductColumnKey): string {
  return `${rowId}|${column}`
}

export function planApply(request: ApplyRequest): ProductApplyPlan {
  const { link, remoteVersion, choices } = request
  const changes = selectedChanges(request)
  const { modified, added, removed } = changes
  const rows = modified.map((row) => ({
    ...row,
    taken: row.cells.filter(
      ({ kind, column }) =>
        kind === 'auto' || choices?.get(conflictKey(row.rowId, column)) === 'remote',
    ),
  }))
  const cellPatches = rows.flatMap(({ rowIndex, taken }) =>
    taken.map(({ colIndex, remote: value }) => ({ rowIndex, colIndex, value })),
  )
  // Only a replaced cell makes a printed row due again; a conflict that stays local does not. The
  // set below keeps a SKU once, though several rows or an earlier update name it.
  const reprinted = rows.filter(({ printed, taken }) => printed && taken.length > 0)
  const reprintSkus = [...new Set([...link.reprintSkus, ...reprinted.map(({ sku }) => sku)])]

  return {
    cellPatches,
    newRows: rowsOf(added, request),
    uncheckRowIndexes: removed.map(({ rowIndex }) => rowIndex),
    nextLink: {
      ...link,
      dataVersion: remoteVersion,
      ignoredVersion: null,
      baseline: baselineAfter(request, changes),
      reprintSkus,
    },
    summary: {
      modifiedRows: modified.length,
      changedCells: cellPatches.length,
      added: added.length,
      removed: removed.length,
      keptLocal: modified.flatMap(({ cells }) => cells).length - cellPatches.length,
      reprint: reprintSkus.length,
    },
  }
}

type SelectedChanges = ReturnType<typeof selectedChanges>

function selectedChanges(request: ApplyRequest) {
  const { link, sheet, remote, printedRowIds, dataTime, selectedSkus } = request
  const diff = computeProductDiff(link, sheet, remote, printedRowIds, dataTime)
  // Without a set the answer is true for each product, while an empty set selects nothing.
  const isSelected = ({ sku }: { sku: string }) => selectedSkus?.has(sku) ?? true
  return {
    modified: diff.modified.filter(isSelected),
    added: diff.added.filter(isSelected),
    removed: diff.removed.filter(isSelected),
  }
}

function baselineAfter(
  { link, remote }: ApplyRequest,
  { modified, added, removed }: SelectedChanges,
): ProductBaseline {
  const products = productsBySku(remote)
  const deleted = new Set(removed.map(({ sku }) => sku))
  // The `gone` mark stays while the source lacks the product and goes once it is listed again, so
  // that a second deletion can be told from the first. A deletion that was not selected gets no
  // mark.
  const known = Object.entries(link.baseline).map(([sku, { u, h, gone }]) => {
    const isGone = deleted.has(sku) || (gone && !products.has(sku))
    return [sku, { u, h, ...(isGone && { gone: true }) }] as const
  })
  // Also for a conflict that stays local: it must not be asked again.
  const settled = [...modified.flatMap(({ sku }) => products.get(sku) ?? []), ...added]
  const taken = settled.map((product) => [product.sku, baselineOf(product)] as const)
  // The later entry wins, so a settled product replaces its old hashes. Building from entries also
  // keeps a SKU such as `__proto__` an ordinary name.
  return Object.fromEntries([...known, ...taken])
}

function rowsOf(products: readonly ProductRow[], { link, sheet }: ApplyRequest): string[][] {
  const positions = columnPositions(link.columnKeys, sheet.columns)
  return products.map(({ fields }) => {
    // Blanks for the whole width first: columns of the user's own stay empty, and a product column
    // that the sheet lacks is skipped.
    const cells = sheet.columns.map(() => '')
    for (const { key } of PRODUCT_COLUMNS) {
      const position = positions[key]
      if (position !== null) cells[position] = fields[key]
    }
    return cells
  })
}
