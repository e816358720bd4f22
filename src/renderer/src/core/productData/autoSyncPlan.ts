/*
 * Brings the rows of one project in line with one data version, working on copies. The request is
 * first checked for a usable file, a change to make and products in scope. Then the rewrite
 * replaces texts of products that were never taken, builds a link to match, and lets `planApply`
 * find the rest; the texts go first, because that link's baseline claims them as already present.
 * The resulting project carries the new link and a marker with supplier and version, from which
 * the next run tells whether there is work.
 */
import { isRecord } from '../document/jsonRecord'
import type { Project, SheetRow } from '../document/records'
import { planApply } from './applyPlan'
import { baselineEntry } from './baseline'
import { autoProductColumns, cellAt, columnPositions, printedRowIds } from './linkedColumns'
import {
  forAllProductColumns,
  PRODUCT_COLUMNS,
  QTY_COLUMN,
  type PerProductColumn,
  type ProductRow,
} from './productColumns'
import { productsBySku } from './productDiff'
import {
  createProductLink,
  parseProductLink,
  type ProductColumnKeys,
  type ProductLink,
} from './productLink'

export interface AutoSyncCounts {
  readonly added: number
  /**
   * Rows, not cells: a row counts once however many texts change, and a lost tick alone does not
   * count.
   */
  readonly modified: number
  readonly unchecked: number
}

export type ProductAutoSyncPlan =
  | { readonly kind: 'invalid' | 'missing-suppliers' | 'supplier-not-found' | 'unchanged' }
  | ({ readonly kind: 'write'; readonly project: Project } & AutoSyncCounts)

interface AutoSyncRequest {
  readonly project: Project
  /** The whole snapshot. */
  readonly remote: readonly ProductRow[]
  readonly supplier: string | null
  readonly dataVersion: string
  readonly dataTime: string | null
  readonly now: string
  readonly newRowId: () => string
}

/** A file that can take the data, and what it takes. */
interface BoundFile extends AutoSyncRequest {
  readonly stored: ProductLink | null
  readonly columnKeys: ProductColumnKeys
  readonly positions: PerProductColumn<number>
  readonly scoped: ReadonlyMap<string, ProductRow>
  readonly isScopeChanged: boolean
}

/** Cloud working copies and shared templates get their rows from elsewhere. */
export function isLocalProject(project: Project): boolean {
  // The mere presence of a key counts, even with null in it.
  return !('cloud' in project || 'sharedLink' in project)
}

/** What one data version makes of one bound file. The given project stays as it is. */
export function planProductAutoSync(request: AutoSyncRequest): ProductAutoSyncPlan {
  const { project, remote, supplier, dataVersion } = request
  const stored = parseProductLink(project.productData)
  const columnKeys = stored?.columnKeys ?? autoProductColumns(project)
  if (!isLocalProject(project) || !columnKeys) return { kind: 'invalid' }
  const found = columnPositions(columnKeys, project.sheet.columns)
  // A null position becomes undefined here, so that a missing product column rules the file out
  // and the steps below can rely on a number for each.
  const positions = forAllProductColumns(({ key }) => found[key] ?? undefined)
  if (!positions) return { kind: 'invalid' }
  // Nobody can say whose a product without a supplier is. One such row stops the whole update, as
  // it would otherwise count as foreign and lose its tick.
  if (supplier !== null && remote.some((row) => row.supplier === undefined)) {
    return { kind: 'missing-suppliers' }
  }

  // Without a marker `supplier` is undefined, which differs from null as well, so a first binding
  // to all products also counts as a change of scope.
  const marker = isRecord(project.productAutoSync) ? project.productAutoSync : {}
  const isScopeChanged = marker.supplier !== supplier
  // Marker and link both have to name this version; if the link stands at another one, the rows
  // are gone through again.
  const isCurrent = marker.version === dataVersion && stored?.dataVersion === dataVersion
  if (!isScopeChanged && isCurrent) return { kind: 'unchanged' }
  const scoped = productsBySku(
    remote.filter((row) => supplier === null || row.supplier === supplier),
  )
  // Going on with an empty scope would untick the rows of all products in the snapshot. With a
  // null supplier an empty snapshot does pass: its products count as deleted.
  if (supplier !== null && scoped.size === 0) return { kind: 'supplier-not-found' }
  return rewrite({ ...request, stored, columnKeys, positions, scoped, isScopeChanged })
}

function rewrite(file: BoundFile): ProductAutoSyncPlan {
  const { project, supplier, dataVersion, dataTime, scoped, positions } = file
  const printed = printedRowIds(project.printLogs)
  // Rows and their `cells` are both copied, because texts and ticks are written in place below and
  // a shared array would alter the given project.
  const rows = project.sheet.rows.map((row) => ({ ...row, cells: [...row.cells] }))
  const overwritten = !file.stored || file.isScopeChanged ? takeProductTexts(rows, file) : []
  // These rows already hold the new texts when `planApply` compares them, so it has nothing to
  // patch there. The printed ones have to reach the reprint list through the link.
  const reprinted = overwritten.filter(({ id }) => printed.has(id))
  const link = workingLink(
    file,
    reprinted.map((row) => cellAt(row, positions.sku)),
  )
  // Without `choices` each conflict keeps the user's text, and without `selectedSkus` nothing is
  // held back.
  const plan = planApply({
    link,
    sheet: { columns: project.sheet.columns, rows },
    // Linked rows of other suppliers count as removed.
    remote: [...scoped.values()],
    printedRowIds: printed,
    remoteVersion: dataVersion,
    dataTime,
  })

  // A set of row objects, so a row that was overwritten above and is patched below counts once.
  const modified = new Set(overwritten)
  for (const { rowIndex, colIndex, value } of plan.cellPatches) {
    const row = rows[rowIndex]
    if (!row) continue
    row.cells[colIndex] = value
    modified.add(row)
  }
  const unchecked = rowsToUncheck(rows, plan.uncheckRowIndexes, file)
  for (const row of unchecked) row.checked = false
  // New rows come without a tick and go behind the present ones, whose indexes in the plan thus
  // stay valid.
  const added = plan.newRows.map((cells) => ({ id: file.newRowId(), checked: false, cells }))

  return {
    kind: 'write',
    added: added.length,
    modified: modified.size,
    unchecked: unchecked.length,
    project: {
      ...project,
      meta: { ...project.meta, updatedAt: file.now },
      sheet: { ...project.sheet, rows: [...rows, ...added] },
      productData: plan.nextLink,
      productAutoSync: { supplier, version: dataVersion },
    },
  }
}

/**
 * Where a product was never taken before, nothing tells the user's texts from old ones. Answers the
 * changed rows.
 */
function takeProductTexts(rows: SheetRow[], { stored, scoped, positions }: BoundFile): SheetRow[] {
  const changed = new Set<SheetRow>()
  for (const row of rows) {
    const sku = cellAt(row, positions.sku)
    const fields = scoped.get(sku)?.fields
    // With a baseline entry the diff can tell typed texts from old ones, so such a row is left to
    // it. A first binding has no stored entries and takes over each row in scope.
    if (!fields || (stored && baselineEntry(stored.baseline, sku))) continue
    for (const { key } of PRODUCT_COLUMNS) {
      // The quantity is the user's, and the SKU is what the row was found by.
      if (key === QTY_COLUMN || key === 'sku') continue
      // Has to come before the assignment, which makes both sides equal.
      if (cellAt(row, positions[key]) !== fields[key]) changed.add(row)
      row.cells[positions[key]] = fields[key]
    }
  }
  return [...changed]
}

function workingLink(file: BoundFile, reprintedSkus: readonly string[]): ProductLink {
  const { project, stored, scoped, supplier, positions } = file
  // Only products that have a row go into the initial baseline; the others must stay unknown to
  // come in as new rows.
  const present = project.sheet.rows.flatMap((row) => scoped.get(cellAt(row, positions.sku)) ?? [])
  const initial = createProductLink(present, null, file.dataVersion, file.columnKeys, file.now)
  const stillDue = stored?.reprintSkus.filter((sku) => scoped.has(sku)) ?? []
  // Stored fields win over fresh ones, but baselines are merged entry by entry: a known product
  // keeps what was taken, and one without a stored entry gets the hashes of the present data.
  return {
    ...initial,
    ...stored,
    baseline: { ...initial.baseline, ...stored?.baseline },
    scopeStyleNos: null,
    importScopes: [{ styleNos: null, suppliers: supplier === null ? [] : [supplier] }],
    reprintSkus: [...new Set([...stillDue, ...reprintedSkus])],
  }
}

/** Deleted products and those of other suppliers; a row that is no product is the user's own. */
function rowsToUncheck(
  rows: SheetRow[],
  removedIndexes: readonly number[],
  { remote, scoped, positions }: BoundFile,
) {
  const removed = new Set(removedIndexes)
  // Catches rows that the link does not know: at a first binding to one supplier the baseline
  // holds only products in scope. It is empty when all suppliers are in scope.
  const foreign = productsBySku(remote.filter(({ sku }) => !scoped.has(sku)))
  // Rows without a tick are left out, so the count covers only ticks that are really lost.
  return rows.filter(
    (row, rowIndex) =>
      row.checked && (removed.has(rowIndex) || foreign.has(cellAt(row, positions.sku))),
  )
}
