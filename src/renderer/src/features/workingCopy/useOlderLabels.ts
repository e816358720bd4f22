import { computed, toRaw } from 'vue'
import { olderLabels } from '@/core/printLogs/olderLabels'
import { rowNumberOf } from '@/core/quantity/printRange'
import { usePrintLogStore } from '@/stores/printLog/printLogStore'
import { useReprintStore } from '@/stores/printLog/reprintStore'
import { useProjectStore } from '@/stores/project/projectStore'
import { useSheetStore } from '@/stores/sheet/sheetStore'

/** Labels of the open order that are out with what an earlier revision said. */
export function useOlderLabels() {
  const project = useProjectStore()
  const sheet = useSheetStore()

  const labels = computed(() => {
    if (!project.revisionNotice) return { older: [], rowNumbers: [], pieces: 0 }
    const { columns, printConfig } = sheet
    // No typed quantity changes what a label says.
    const rows = toRaw(sheet.rows)
    const older = olderLabels(
      usePrintLogStore().recorded,
      { columns, rows, qtyColumnKey: printConfig.qtyColumnKey },
      project.templates,
    )
    const rowIds = new Set(older.map(({ rowId }) => rowId))
    return {
      older,
      rowNumbers: rows.flatMap(({ id }, index) => (rowIds.has(id) ? rowNumberOf(index) : [])),
      pieces: older.reduce((sum, { pieces }) => sum + pieces, 0),
    }
  })

  /** Job by job: what is left of them stays in the notice. */
  function reprint(): void {
    useReprintStore().subject = usePrintLogStore().recordToRepeat(labels.value.older)
  }

  return { labels, reprint }
}
