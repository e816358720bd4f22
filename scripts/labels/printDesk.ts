/*
 * Assembles the main process's printing services for scripts, with offscreen browser pages and a
 * shell whose dialogs answer without a user. The pages share one temporary folder, which exists
 * from the opening of the desk. Whoever opens a desk must await its end, or pages and folder stay
 * behind.
 */
import { mkdtempSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { createPrinting, type PrintingServices } from '@main/services/printing/createPrinting'
import { joinPdfs } from '@main/services/printing/export/joinPdfs'
import type { OffscreenPage } from '@shell/desktopShell'
import { OffscreenPages } from '@shell/offscreen/offscreenPages'

interface PrintDeskOptions extends Pick<PrintingServices, 'log' | 'windowsAccess'> {
  settings?: PrintingServices['settings']
  fontDirectory?: string
  pageOpened?: (page: OffscreenPage) => void
}

export type PrintDesk = ReturnType<typeof openPrintDesk>

const FONTS = fileURLToPath(new URL('../../src/renderer/public/fonts', import.meta.url))

/** The printing of the main process with a real browser, without the program's windows. */
export function openPrintDesk({
  settings = new Map<string, unknown>(),
  fontDirectory = FONTS,
  pageOpened = () => {},
  ...services
}: PrintDeskOptions) {
  // Made synchronously, so that the desk can be returned without a promise.
  const folder = mkdtempSync(join(tmpdir(), 'print-desk-'))
  const offscreen = new OffscreenPages(
    () => folder,
    () => {},
  )
  const printing = createPrinting({
    ...services,
    shell: {
      offscreen: {
        mayWarmUp: true,
        keepAlive: (work) => offscreen.keepAlive(work),
        // Wrapped so that pageOpened sees the page before the printing code gets it.
        openPage(scale) {
          const page = offscreen.openPage(scale)
          pageOpened(page)
          return page
        },
        printWithDialog: async () => {},
      },
      dialogs: {
        openFile: nothing,
        saveFile: nothing,
        openFolder: nothing,
        showMessage: async () => 0,
      },
    },
    settings,
    fontDirectory,
    joinPdfs,
  })
  return {
    ...printing,
    /** Whether the program would end with its last window. */
    isIdle: () => offscreen.isEmpty(),
    // The order matters: the print windows let go of their pages, the pages end, and then the
    // folder they use is removed. The retries cover files that a closing browser still holds for a
    // moment.
    async end() {
      printing.printWindows.disposePrintWindows()
      await offscreen.end()
      await rm(folder, { recursive: true, force: true, maxRetries: 5 })
    },
  }
}

/**
 * Stands for a file dialog in which nothing was chosen.
 */
async function nothing() {
  return null
}
