import { computed } from 'vue'
import { brand } from '@brands/registry'
import { scene } from '@/config/scene'
import type { LabelElement } from '@/core/document/records'
import { useSheetStore } from '@/stores/sheet/sheetStore'
import { useBindingCheck } from '@/stores/template/useBindingCheck'
import { sourceGroupTexts } from '../panelTexts'

const texts = scene.designer.sourceGroup

/** What the user should know about a binding that no longer meets the sheet. */
export function useBindingHint(element: () => LabelElement | undefined) {
  const sheet = useSheetStore()
  const { issues } = useBindingCheck({
    elements: () => [element()].filter((checked) => checked !== undefined),
    columns: () => sheet.columns,
  })

  return computed(() => {
    const [issue] = issues.value
    if (!issue) return null
    const { columnKey, columnName, result } = issue
    // The column had no header that could be missed.
    if (!brand.features.bindsByColumnLetter && columnName.trim() === '') return null
    if (result.status === 'byKey') {
      const text = texts.byKeyHint(columnName, result.resolvedColumnKey ?? columnKey)
      return { tone: 'warning', text } as const
    }
    const text = brand.features.bindsByColumnLetter
      ? sourceGroupTexts.missingColumn(columnKey)
      : texts.lostHint(columnName, columnKey)
    return { tone: 'danger', text } as const
  })
}
