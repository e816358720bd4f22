import { onMounted, onScopeDispose } from 'vue'
import { useSettingsStore } from '@/stores/settings/settingsStore'

/**
 * Knows the printers from the start, finds one that is switched on after the program, and takes over
 * the one that was chosen in the preview window.
 */
export function followPrinters(): void {
  const settings = useSettingsStore()

  function lookAgain(): void {
    settings.followPrinterName()
    if (settings.printerMissing || settings.printerListFailed) void settings.loadPrinters()
  }

  onMounted(() => void settings.loadPrinters())
  window.addEventListener('focus', lookAgain)
  onScopeDispose(() => window.removeEventListener('focus', lookAgain))
}
