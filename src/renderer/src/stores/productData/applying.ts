import { productTexts } from '@/config/productTexts'
import {
  planApply,
  type ConflictChoices,
  type ProductApplyPlan,
} from '@/core/productData/applyPlan'
import { cellAt, columnPositions } from '@/core/productData/linkedColumns'
import { countOfCells } from '@/core/quantity/rowCount'
import { quantityAt } from '@/core/serial/logSerial'
import { findPrintedRows } from '@/stores/printLog/printedRows'
import { sameProject } from '@/stores/project/projectLife'
import { useProjectStore } from '@/stores/project/projectStore'
import type { CellPatch } from '@/stores/sheet/sheetContract'
import { useSheetStore } from '@/stores/sheet/sheetStore'
import type { LinkDiff } from './linkDiff'
import type { ProductSource } from './productSource'
import { useProductUpdates } from './productUpdates'

interface ProductApplyResult {
  readonly ok: boolean
  readonly message: string
}

const FAILED: ProductApplyResult = { ok: false, message: productTexts.applyFailed }
const BLOCKED: ProductApplyResult = { ok: false, message: productTexts.applyBlocked }

/** Newer product data into the rows that the sheet has, and what that means for printed ones. */
export function applying(source: ProductSource, { refreshDiff }: Pick<LinkDiff, 'refreshDiff'>) {
  const project = useProjectStore()
  const sheet = useSheetStore()

  async function apply(
    choices: ConflictChoices,
    selectedSkus: ReadonlySet<string> | null = null,
  ): Promise<ProductApplyResult> {
    const result = await useProductUpdates().run(() => change(choices, selectedSkus))
    if (result.ok) await refreshDiff()
    return result
  }

  async function change(
    choices: ConflictChoices,
    selectedSkus: ReadonlySet<string> | null,
  ): Promise<ProductApplyResult> {
    if (!project.productLink) return FAILED
    if (sheet.editPolicy.readOnly) return BLOCKED
    const isSameProject = sameProject()
    const isUndisturbed = source.undisturbed()
    const remote = await source.allRemoteRows()
    const printedRowIds = await findPrintedRows()
    const link = project.productLink
    if (!link || !isSameProject() || !isUndisturbed()) return FAILED
    // Rows that the sheet refused would have baselines, and never be offered again.
    if (sheet.editPolicy.readOnly) return BLOCKED
    if (sheet.historyBusy) return FAILED

    const plan = planApply({
      link,
      sheet,
      remote,
      choices,
      selectedSkus,
      printedRowIds,
      remoteVersion: source.dataVersion.value,
      dataTime: source.dataTime.value,
    })
    // The cells last: they are what the next undo has to bring back, with the baseline.
    sheet.setAllChecked(false, plan.uncheckRowIndexes)
    if (sheet.setCells(plan.cellPatches)) useProductUpdates().count++
    sheet.appendRows(
      plan.newRows.map((cells) => ({ id: crypto.randomUUID(), checked: false, cells })),
    )
    project.setProductLink(plan.nextLink)
    return { ok: true, message: doneText(plan) }
  }

  /** Just these rows, as often as they were printed last where that has been cleared. */
  function selectReprintRows(): void {
    const link = project.productLink
    if (!link) return
    const position = columnPositions(link.columnKeys, sheet.columns).sku
    const skus = new Set(link.reprintSkus)
    const rowIndexes = sheet.rows.flatMap((row, rowIndex) =>
      skus.has(cellAt(row, position)) ? rowIndex : [],
    )
    if (rowIndexes.length > 0) {
      // While the sheet refuses, the notice is all that remembers the rows.
      if (!sheet.checkOnly(rowIndexes)) return
      sheet.setPrintRange('checked')
      sheet.setCells(clearedQuantities(rowIndexes))
    }
    dismissReprint()
  }

  function clearedQuantities(rowIndexes: readonly number[]): CellPatch[] {
    const { rows, qtyColumnIndex: colIndex, printConfig } = sheet
    if (colIndex === null || colIndex < 0) return []
    const printed = new Map(
      project.printLogs
        .filter(({ reprintOf }) => reprintOf === null)
        .flatMap((log) => log.rowIds.map((id, index) => [id, quantityAt(log, index)] as const))
        .filter(([, pieces]) => pieces > 0),
    )
    return rowIndexes.flatMap((rowIndex) => {
      const { id, cells } = rows[rowIndex]!
      const pieces = printed.get(id)
      const isCleared = countOfCells(cells, colIndex, 1).kind === 'skipped'
      const value = String((pieces ?? 0) / printConfig.multiplier)
      return isCleared && pieces ? { rowIndex, colIndex, value } : []
    })
  }

  function dismissReprint(): void {
    if (project.productLink) project.setProductLink({ ...project.productLink, reprintSkus: [] })
  }

  return { apply, selectReprintRows, dismissReprint }
}

function doneText({ summary }: ProductApplyPlan): string {
  const { modifiedRows, added, removed, keptLocal } = summary
  return modifiedRows + added + removed === 0
    ? productTexts.nothingToApply
    : productTexts.applyDone(modifiedRows, added, removed, keptLocal)
}
