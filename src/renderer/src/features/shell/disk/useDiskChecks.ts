import { watch } from 'vue'
import { isModalOpen } from '@/controls/dialogFocus'
import { useProjectStore } from '@/stores/project/projectStore'
import { useSheetStore } from '@/stores/sheet/sheetStore'

const CHECK_INTERVAL_MS = 60_000
/** A check that had to be put off follows as soon as it can. */
const RETRY_INTERVAL_MS = 250

/** Watches over the open file, which other programs may change: from time to time and on return. */
export function useDiskChecks(isBlocked: () => boolean): void {
  const project = useProjectStore()
  const sheet = useSheetStore()
  const diskCheckBlocked = () => isBlocked() || isModalOpen()
  const check = () => void project.checkDisk(diskCheckBlocked)

  watch(
    () => [project.filePath, project.loadGeneration],
    (_, __, onCleanup) => {
      if (project.filePath === null) return
      const timer = setInterval(check, CHECK_INTERVAL_MS)
      window.addEventListener('focus', check)
      onCleanup(() => {
        clearInterval(timer)
        window.removeEventListener('focus', check)
      })
    },
    { immediate: true },
  )

  watch(
    () => project.diskCheckPending,
    (isPending, _, onCleanup) => {
      if (!isPending) return
      const timer = setInterval(() => {
        if (!diskCheckBlocked() && !project.busy && !sheet.historyBusy) check()
      }, RETRY_INTERVAL_MS)
      onCleanup(() => clearInterval(timer))
    },
    { immediate: true },
  )
}
