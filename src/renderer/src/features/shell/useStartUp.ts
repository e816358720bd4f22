import { onBeforeUnmount, onMounted } from 'vue'
import { usePrinterPolicyStore } from '@/stores/printerPolicy/printerPolicyStore'
import { logFailure } from '@/stores/project/projectLog'
import { useProjectStore } from '@/stores/project/projectStore'
import { useSettingsStore } from '@/stores/settings/settingsStore'
import { useUiStore } from '@/stores/ui/uiStore'
import { useWindowState } from '@/stores/windowState'

/** No step waits for another, and none that fails holds back the rest. */
export function useStartUp(): void {
  const ui = useUiStore()
  const settings = useSettingsStore()
  const printerPolicy = usePrinterPolicyStore()
  const project = useProjectStore()
  const { load: loadVersion } = useWindowState()

  onMounted(() => {
    void ui.load()
    void settings.load()
    void loadVersion()
    void printerPolicy.start()
    project.initialize().catch((error: unknown) => {
      project.reportFileError('FILE_IO_ERROR', null)
      logFailure('启动收尾', error)
    })
  })
  onBeforeUnmount(project.dispose)
}
