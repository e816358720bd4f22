import type { OffscreenPage, ShellOffscreen } from '@shell/desktopShell'
import type { PrintPreferences } from '../methods/printPreferences'
import { waitForFontsReady } from '../pages/pageContent'
import { geometryFor } from '../raster/rasterGeometry'
import {
  createPrintWindowPool,
  type PrintWindowPool,
  type PrintWindowSlot,
} from './printWindowPool'

/** The windows of print jobs, each kind with a spare one. */
export interface PrintWindows extends Pick<
  PrintWindowPool,
  'scheduleWarmUp' | 'disposePrintWindows'
> {
  printWindowSlot: PrintWindowSlot
  rasterWindowSlot: PrintWindowSlot
  /** For a document that is printed by the browser itself. */
  createPrintWindow: () => OffscreenPage
  createRasterWindow: (scale: number) => OffscreenPage
  /** Prepares the kind of window that the next print will need. */
  warmUpPreferredPrintWindow: () => void
}

export function createPrintWindows(
  offscreen: ShellOffscreen,
  preferences: PrintPreferences,
  fontDirectory: string,
): PrintWindows {
  const pool = createPrintWindowPool(fontDirectory)
  const createPrintWindow = () => offscreen.openPage(1)
  const currentScale = () => geometryFor(preferences.printerDpi(), 'tspl').scale

  const printWindowSlot = pool.createPrintWindowSlot({
    create: createPrintWindow,
    settle: waitForFontsReady,
  })
  const rasterWindowSlot = pool.createPrintWindowSlot({
    create: () => offscreen.openPage(currentScale()),
    async settle(window) {
      await waitForFontsReady(window)
      // The first painting of a browser takes longest.
      await window.paint()
    },
    matches: ({ scale }) => scale === currentScale(),
  })
  return {
    ...pool,
    printWindowSlot,
    rasterWindowSlot,
    createPrintWindow,
    createRasterWindow: offscreen.openPage,
    warmUpPreferredPrintWindow() {
      if (!offscreen.mayWarmUp) return
      const isLegacy = preferences.printMethod() === 'legacy'
      if (isLegacy) printWindowSlot.warmUp()
      else rasterWindowSlot.warmUp()
    },
  }
}
