import { defineStore } from 'pinia'
import { computed, toRaw } from 'vue'
import type { PrintJobReport } from '@bridge/records'
import { olderLabels } from '@/core/printLogs/olderLabels'
import { cellAt, columnPositions } from '@/core/productData/linkedColumns'
import type { StoredRow } from '@/core/sheet/data/storedRow'
import { useProjectStore } from '../project/projectStore'
import { useSheetStore } from '../sheet/sheetStore'
import { usePrintLogStore } from './printLogStore'

/** Rows that were printed before their products changed, until as many new labels are out. */
export const useDueReprints = defineStore('dueReprints', () => {
  const printLog = usePrintLogStore()
  const project = useProjectStore()
  const sheet = useSheetStore()

  const changedRows = computed(() => {
    const link = project.productLink
    if (!link || link.reprintSkus.length === 0) return []
    const position = columnPositions(link.columnKeys, sheet.columns).sku
    const skus = new Set(link.reprintSkus)
    // Heard for every row: a reader of each would hold up whoever types.
    sheet.rows.some(() => true)
    const found: (StoredRow & { rowIndex: number; sku: string })[] = []
    toRaw(sheet.rows).forEach((row, rowIndex) => {
      const sku = cellAt(row, position)
      if (skus.has(sku)) found.push({ ...row, rowIndex, sku })
    })
    return found
  })
  const labels = computed(() => {
    const { columns, printConfig } = sheet
    const changed = { columns, rows: changedRows.value, qtyColumnKey: printConfig.qtyColumnKey }
    return olderLabels(printLog.recorded, changed, project.templates, { countsUnknown: true })
  })
  const rows = computed(() => {
    const { recorded } = printLog
    const isListed = (rowId: string) =>
      recorded.templateIds.some((id) => recorded.out(rowId, id) > 0)
    const listedSkus = new Set(
      changedRows.value.flatMap(({ id, sku }) => (isListed(id) ? sku : [])),
    )
    const due = new Set(labels.value.map(({ rowId }) => rowId))
    // Old records no longer list their rows: then all of the product's may be meant.
    return changedRows.value.filter(({ id, sku }) => due.has(id) || !listedSkus.has(sku))
  })

  /** After a job: a product whose new labels are out is due again when it changes again. */
  function settle(report?: PrintJobReport): void {
    const link = project.productLink
    if (!link || link.reprintSkus.length === 0) return
    // Nothing else would tell of its labels.
    const isUnlogged = report?.keepsLog === false && report.status === 'completed'
    const printed = new Set(isUnlogged ? report.rows.map(({ rowId }) => rowId) : [])
    const due = new Set(rows.value.flatMap(({ id, sku }) => (printed.has(id) ? [] : sku)))
    const reprintSkus = link.reprintSkus.filter((sku) => due.has(sku))
    if (reprintSkus.length < link.reprintSkus.length) {
      project.setProductLink({ ...link, reprintSkus })
    }
  }

  return { labels, rows, settle }
})
