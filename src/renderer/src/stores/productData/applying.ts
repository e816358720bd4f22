/*
 * Brings newer product data into the linked sheet and leads the user to reprint labels that it
 * made outdated. apply runs the change through the shared product updates and then refreshes the
 * diff. The change first collects remote and printed rows, checks that nothing moved meanwhile,
 * and then writes ticks, cells, new rows and the link without a pause. Afterwards
 * selectReprintRows finds the record to print again by the SKUs listed in the link, or
 * dismissReprint empties that list.
 */
import { productTexts } from '@/config/productTexts'
import type { PrintLog } from '@/core/document/records'
import { loggedTemplateIds } from '@/core/printLogs/loggedLabels'
import {
  planApply,
  type ConflictChoices,
  type ProductApplyPlan,
} from '@/core/productData/applyPlan'
import { cellAt, columnPositions, printedRowIds } from '@/core/productData/linkedColumns'
import { findPrintedRows } from '@/stores/printLog/printedRows'
import { useReprintStore } from '@/stores/printLog/reprintStore'
import { sameProject } from '@/stores/project/projectLife'
import { useProjectStore } from '@/stores/project/projectStore'
import { useSheetStore } from '@/stores/sheet/sheetStore'
import type { LinkDiff } from './linkDiff'
import type { ProductSource } from './productSource'
import { useProductUpdates } from './productUpdates'

interface ProductApplyResult {
  /**
   * Also true when there was nothing to apply; the message tells the difference.
   */
  readonly ok: boolean
  readonly message: string
}

/**
 * Both refusals are returned before the first write, so the sheet and its link are as they were.
 */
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
    // Awaited, so that whoever gets the result finds the diff already matching the new rows. After
    // a refusal there is nothing to compare anew.
    if (result.ok) await refreshDiff()
    return result
  }

  async function change(
    choices: ConflictChoices,
    selectedSkus: ReadonlySet<string> | null,
  ): Promise<ProductApplyResult> {
    if (!project.productLink) return FAILED
    if (sheet.editPolicy.readOnly) return BLOCKED
    // Both checks are taken before the first await: called later, they tell whether the project or
    // the source changed in between.
    const isSameProject = sameProject()
    const isUndisturbed = source.undisturbed()
    const remote = await source.allRemoteRows()
    const printed = await findPrintedRows()
    // Read again, as the link may have been replaced or removed during the awaits. From here on
    // nothing is awaited, so the checks still hold when the writes run.
    const link = project.productLink
    if (!link || !isSameProject() || !isUndisturbed()) return FAILED
    // Rows that the sheet refused would have baselines, and never be offered again.
    if (sheet.editPolicy.readOnly) return BLOCKED
    if (sheet.historyBusy) return FAILED

    // Planned in full before the first write, because its row indexes refer to the sheet as it is
    // now.
    const plan = planApply({
      link,
      sheet,
      remote,
      choices,
      selectedSkus,
      printedRowIds: printed,
      remoteVersion: source.dataVersion.value,
      dataTime: source.dataTime.value,
    })
    // The cells last: they are what the next undo has to bring back, with the baseline.
    sheet.setAllChecked(false, plan.uncheckRowIndexes)
    if (sheet.setCells(plan.cellPatches)) useProductUpdates().count++
    // Added at the end, so existing rows keep their indexes. The fresh ids appear in no print
    // record, and the rows start unticked.
    sheet.appendRows(
      plan.newRows.map((cells) => ({ id: crypto.randomUUID(), checked: false, cells })),
    )
    project.setProductLink(plan.nextLink)
    return { ok: true, message: doneText(plan) }
  }

  /** In the last record of them: the sheet's own ticks and quantities are for the next order. */
  function selectReprintRows(): void {
    const link = project.productLink
    if (!link) return
    const position = columnPositions(link.columnKeys, sheet.columns).sku
    const skus = new Set(link.reprintSkus)
    const rows = sheet.rows.filter((row) => skus.has(cellAt(row, position)))
    // Other templates may not show what has changed.
    const isCurrent = (log: PrintLog) =>
      Number(loggedTemplateIds(log).includes(project.activeTemplateId))
    // False sorts before true and equal ones keep their order, so reading backwards gives records
    // with the active template first, newest first, then the others. With A and C showing it and B
    // not, the order is C, A, B.
    const logs = project.printLogs.toSorted((one, other) => isCurrent(one) - isCurrent(other))
    for (const log of logs.toReversed()) {
      const printed = printedRowIds([log])
      const due = rows.filter(({ id }) => printed.has(id))
      // Reprints are passed over in favour of the job proper, as are records that hold none of the
      // changed rows.
      if (log.reprintOf !== null || due.length === 0) continue
      useReprintStore().subject = { log, rowIds: new Set(due.map(({ id }) => id)) }
      return
    }
    // No record can be offered for these products, so they stop being listed as due.
    dismissReprint()
  }

  function dismissReprint(): void {
    const link = project.productLink
    if (link) project.setProductLink({ ...link, reprintSkus: [] })
  }

  return { apply, selectReprintRows, dismissReprint }
}

function doneText({ summary }: ProductApplyPlan): string {
  // Local values that were kept do not count as a change: if there is nothing else, the text says
  // that nothing was to apply.
  const { modifiedRows, added, removed, keptLocal } = summary
  return modifiedRows + added + removed === 0
    ? productTexts.nothingToApply
    : productTexts.applyDone(modifiedRows, added, removed, keptLocal)
}
