import type { OffscreenPage } from '@shell/desktopShell'
import { createWarmupPage } from './warmupPage'

const PRINT_WINDOW_WARMUP_DELAY_MS = 3000

interface PrintWindowSlotOptions {
  create: () => OffscreenPage
  /** Finishes a window that has loaded the warm-up page. */
  settle: (window: OffscreenPage) => Promise<void>
  /** Whether a prepared window still fits the settings. */
  matches?: (window: OffscreenPage) => boolean
}

/** Keeps one window ready, with its fonts loaded, so that a print need not wait for them. */
export interface PrintWindowSlot {
  /** Prepares a spare window unless there is one. */
  warmUp: () => void
  /** The taker destroys the window after use: none prints a second document. */
  take: () => Promise<OffscreenPage>
}

export interface PrintWindowPool {
  createPrintWindowSlot: (options: PrintWindowSlotOptions) => PrintWindowSlot
  /** For a main window that has just appeared, whose first moments belong to the user. */
  scheduleWarmUp: (warmUp: () => void) => void
  /** Without a main window spare ones would only keep the program alive. */
  disposePrintWindows: () => void
}

interface Spare {
  window: OffscreenPage
  isReady: Promise<boolean>
}

export function createPrintWindowPool(fontDirectory: string): PrintWindowPool {
  const spares = new Map<PrintWindowSlot, Spare>()
  const warmupPage = createWarmupPage(fontDirectory)
  let disposed = false

  /** A failure here is no news: the next print opens a window of its own and says what is wrong. */
  async function isPrepared(window: OffscreenPage, { settle }: PrintWindowSlotOptions) {
    try {
      await window.load(warmupPage.ensureWarmupPage())
      await settle(window)
      return true
    } catch {
      return false
    }
  }

  return {
    createPrintWindowSlot(options) {
      const { create, matches = () => true } = options
      const slot: PrintWindowSlot = {
        warmUp() {
          if (disposed || spares.has(slot)) return
          try {
            const window = create()
            spares.set(slot, { window, isReady: isPrepared(window, options) })
          } catch {
            // Likewise.
          }
        },
        async take() {
          const spare = spares.get(slot)
          // Before any wait, or a second print would take the same window.
          spares.delete(slot)
          if (!spare) return create()
          const { window, isReady } = spare
          if ((await isReady) && !window.isDestroyed() && matches(window)) return window
          window.destroy()
          return create()
        },
      }
      return slot
    },
    scheduleWarmUp(warmUp) {
      disposed = false
      setTimeout(() => {
        try {
          warmUp()
        } catch {
          // The settings may be out of reach just now. Thrown from a timer, that would end the program.
        }
      }, PRINT_WINDOW_WARMUP_DELAY_MS).unref()
    },
    disposePrintWindows() {
      disposed = true
      const windows = [...spares.values()].map(({ window }) => window)
      spares.clear()
      warmupPage.remove()
      // The program may end with the last of them.
      for (const window of windows) window.destroy()
    },
  }
}
