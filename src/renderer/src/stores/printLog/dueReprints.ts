import { defineStore } from 'pinia'
import type { PrintJobReport } from '@bridge/records'
import { cellAt, columnPositions, printedRowIds } from '@/core/productData/linkedColumns'
import { projectRef } from '../project/projectLife'
import { useProjectStore } from '../project/projectStore'
import { useSheetStore } from '../sheet/sheetStore'

type EndOfJob = (report: PrintJobReport) => void

/** Rows that were printed before their products changed, until their new labels are out. */
export const useDueReprints = defineStore('dueReprints', () => {
  const project = useProjectStore()
  const sheet = useSheetStore()
  /** Each product update replaces the list of SKUs, and all their rows count anew. */
  const done = projectRef<{ skus: readonly string[]; rowIds: readonly string[] } | null>(null)
  const preview = projectRef<{ reprintOf: string; end: EndOfJob } | null>(null)

  function dueRows() {
    const link = project.productLink
    if (!link || link.reprintSkus.length === 0) return []
    const position = columnPositions(link.columnKeys, sheet.columns).sku
    const skus = new Set(link.reprintSkus)
    const rows = sheet.rows.flatMap((row, rowIndex) => {
      const sku = cellAt(row, position)
      return skus.has(sku) ? [{ rowId: row.id, rowIndex, sku }] : []
    })
    const printed = printedRowIds(project.printLogs)
    const again = new Set(done.value?.skus === link.reprintSkus ? done.value.rowIds : [])
    // Old records no longer list their rows: then all of the product's may be meant.
    const recorded = new Set(rows.flatMap(({ rowId, sku }) => (printed.has(rowId) ? sku : [])))
    return rows.filter(
      ({ rowId, sku }) => !again.has(rowId) && (printed.has(rowId) || !recorded.has(sku)),
    )
  }

  /** For a job that gets the rows as they are now. Its answer is called at the job's end. */
  function begin(): EndOfJob {
    const skus = project.productLink?.reprintSkus
    return ({ status, rows: printed }) => {
      const link = project.productLink
      if (!link || link.reprintSkus.length === 0 || link.reprintSkus !== skus) return
      if (status !== 'completed') return
      const before = done.value?.skus === skus ? done.value.rowIds : []
      const rowIds = [
        ...before,
        ...printed.flatMap(({ rowId, plannedPieces }) => (plannedPieces > 0 ? rowId : [])),
      ]
      done.value = { skus, rowIds }
      const left = new Set(dueRows().map(({ sku }) => sku))
      const reprintSkus = skus.filter((sku) => left.has(sku))
      done.value = { skus: reprintSkus, rowIds }
      project.setProductLink({ ...link, reprintSkus })
    }
  }

  return {
    dueRows,
    begin,
    /** The preview window reports its jobs by the record that they repeat. */
    beginPreview: (reprintOf: string) => void (preview.value = { reprintOf, end: begin() }),
    endPreview(report: PrintJobReport): void {
      if (preview.value?.reprintOf === report.reprintOf) preview.value?.end(report)
    },
  }
})
