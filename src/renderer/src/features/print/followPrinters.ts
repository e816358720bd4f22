import { onMounted, onScopeDispose } from 'vue'
import { useSettingsStore } from '@/stores/settings/settingsStore'

/** Knows the printers from the start, and finds one that is switched on after the program. */
export function followPrinters(): void {
  const settings = useSettingsStore()

  function lookAgain(): void {
    if (settings.printerMissing || settings.printerListFailed) void settings.loadPrinters()
  }

  onMounted(() => void settings.loadPrinters())
  window.addEventListener('focus', lookAgain)
  onScopeDispose(() => window.removeEventListener('focus', lookAgain))
}
