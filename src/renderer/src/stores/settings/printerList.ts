import { computed, ref, shallowRef } from 'vue'
import type { PrinterInfo } from '@bridge/records'

/** The system's printers. Loads may overlap; the last answer stands. */
export function printerList(chosenPrinter: () => string | null) {
  const printers = shallowRef<readonly PrinterInfo[]>([])
  const printersLoaded = ref(false)
  const printerListFailed = ref(false)
  const printerLoadCount = ref(0)
  const names = computed(() => printers.value.map(({ name }) => name))

  /** Asking each printer for its state is slow, so a quick load keeps what a full one learnt. */
  async function loadPrinters(options: { withStatus?: boolean } = {}): Promise<void> {
    printerLoadCount.value += 1
    try {
      const answer = await api.print.listPrinters(options)
      printers.value = options.withStatus === true ? answer : answer.map(withKnownState)
      printerListFailed.value = false
    } catch {
      printerListFailed.value = true
    }
    printersLoaded.value = true
    printerLoadCount.value -= 1
  }

  function withKnownState(printer: PrinterInfo): PrinterInfo {
    const known = printers.value.find(({ name }) => name === printer.name)
    return known ? { ...printer, isDefault: known.isDefault, status: known.status } : printer
  }

  return {
    loadPrinters,
    printers: computed(() => printers.value),
    printersLoaded: computed(() => printersLoaded.value),
    printerListFailed: computed(() => printerListFailed.value),
    printerLoading: computed(() => printerLoadCount.value > 0),
    printerMissing: computed(() => {
      const name = chosenPrinter()
      const isListKnown = printersLoaded.value && !printerListFailed.value
      return name !== null && isListKnown && !names.value.includes(name)
    }),
    /** Until the list has come, the chosen printer counts as present. */
    printerNamesForPrecheck: computed(() => {
      const name = chosenPrinter()
      return name !== null && !printersLoaded.value ? [name] : names.value
    }),
  }
}
