import { computed, toRaw } from 'vue'
import type { TemplateSelection } from '@/core/printJobs/jobTemplates'
import { rowNumberOf } from '@/core/quantity/printRange'
import { checkJobSize } from '@/core/rendering/jobSize'
import { usePrintStore } from '@/stores/print/printStore'
import { useSheetStore } from '@/stores/sheet/sheetStore'
import { planPreview } from './previewPlan'

/** The job that the snapshot on display would give. */
export function usePreviewPlan(templateSelection: () => TemplateSelection | null) {
  const print = usePrintStore()
  const sheet = useSheetStore()
  const displayPieces = computed(
    () => print.totalPieces * (templateSelection()?.templates.length ?? 1),
  )

  /** Null without a snapshot, and for more labels than a job may have. */
  const plan = computed(() => {
    const { label, template, rangeRowIndexes } = print
    if (!label || checkJobSize(displayPieces.value)) return null
    const rows = toRaw(sheet.rows)
    const source = {
      rows: rangeRowIndexes.flatMap((index) => {
        const row = rows[index]
        return row ? { id: row.id, cells: [...row.cells] } : []
      }),
      rowNumbers: rangeRowIndexes.map(rowNumberOf),
      columns: toRaw(sheet.columns),
      elements: template?.elements ?? [],
      label,
      qtyColumnIndex: sheet.qtyColumnIndex,
      multiplier: print.printConfig.multiplier,
      serial: print.jobSerialInput(),
      ...templateSelection(),
    }
    return planPreview(source, new Date())
  })

  return { displayPieces, plan }
}
