import { productTexts } from '@/config/productTexts'
import {
  planApply,
  type ConflictChoices,
  type ProductApplyPlan,
} from '@/core/productData/applyPlan'
import { cellAt, columnPositions } from '@/core/productData/linkedColumns'
import { findPrintedRows } from '@/stores/printLog/printedRows'
import { sameProject } from '@/stores/project/projectLife'
import { useProjectStore } from '@/stores/project/projectStore'
import { useSheetStore } from '@/stores/sheet/sheetStore'
import type { LinkDiff } from './linkDiff'
import type { ProductSource } from './productSource'

export interface ProductApplyResult {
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
    sheet.setCells(plan.cellPatches)
    sheet.appendRows(
      plan.newRows.map((cells) => ({ id: crypto.randomUUID(), checked: false, cells })),
    )
    project.setProductLink(plan.nextLink)
    await refreshDiff()
    return { ok: true, message: doneText(plan) }
  }

  /** Answers how many rows it ticked. */
  function selectReprintRows(): number {
    const link = project.productLink
    const position = link && columnPositions(link.columnKeys, sheet.columns).sku
    if (!link || position === null) return 0
    const due = new Set(link.reprintSkus)
    const rowIndexes = sheet.rows.flatMap((row, rowIndex) =>
      !row.checked && due.has(cellAt(row, position)) ? [rowIndex] : [],
    )
    // While the sheet refuses, the notice is all that remembers the rows.
    if (rowIndexes.length > 0 && !sheet.setAllChecked(true, rowIndexes)) return 0
    dismissReprint()
    return rowIndexes.length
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
