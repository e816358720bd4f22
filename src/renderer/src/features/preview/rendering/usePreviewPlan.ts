import { computed } from 'vue'
import type { TemplateSelection } from '@/core/printJobs/jobTemplates'
import { checkJobSize } from '@/core/rendering/jobSize'
import { usePrintStore } from '@/stores/print/printStore'
import { sheetLabels } from '@/stores/print/sheetLabels'
import { useToday } from '@/stores/print/today'
import { useSheetStore } from '@/stores/sheet/sheetStore'
import { planPreview } from './previewPlan'

/** The job that the snapshot on display would give. */
export function usePreviewPlan(templateSelection: () => TemplateSelection | null) {
  const print = usePrintStore()
  const sheet = useSheetStore()
  const today = useToday()
  const displayPieces = computed(
    () => sheet.totalPieces * (templateSelection()?.templates.length ?? 1),
  )

  /** Null without a snapshot, and for more labels than a job may have. */
  const plan = computed(() => {
    const { label, template } = print
    if (!label || checkJobSize(displayPieces.value)) return null
    // From midnight on a job prints the new date.
    void today.value
    const { elements = [], autoCompleteBarcodeCheckDigit } = template ?? {}
    const design = { elements, autoCompleteBarcodeCheckDigit, label, ...templateSelection() }
    return planPreview(sheetLabels(design), new Date())
  })

  return { displayPieces, plan }
}
