import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { createPrinting } from '../../src/main/services/printing/createPrinting'
import type { WindowsAccess } from '../../src/main/services/printing/windows/windowsAccess'
import { OffscreenPages } from '../../src/shell/offscreen/offscreenPages'

interface LogLine {
  message: string
  detail: unknown
}

const FONTS = fileURLToPath(new URL('../../src/renderer/public/fonts', import.meta.url))

/** The printing of the main process with a real browser, without the program's windows. */
export function openPrintDesk(windowsAccess: WindowsAccess | null = null) {
  const folder = mkdtempSync(join(tmpdir(), 'print-desk-'))
  const offscreen = new OffscreenPages(
    () => folder,
    () => {},
  )
  let isNextPageDead = false
  function openPage(scale: number) {
    const page = offscreen.openPage(scale)
    if (isNextPageDead) page.destroy()
    isNextPageDead = false
    return page
  }
  const settings = new Map<string, unknown>()
  const logged: LogLine[] = []
  const write = (message: string, detail?: unknown) => void logged.push({ message, detail })
  const dialogs = { openFile: nothing, saveFile: nothing, openFolder: nothing }
  const printing = createPrinting({
    shell: {
      offscreen: {
        keepAlive: (work) => offscreen.keepAlive(work),
        openPage,
        printWithDialog: async () => {},
      },
      dialogs: { ...dialogs, showMessage: async () => 0 },
    },
    settings,
    log: { info: write, warn: write },
    fontDirectory: FONTS,
    windowsAccess,
  })
  return {
    ...printing,
    settings,
    logged,
    /** Whether the program would end with its last window. */
    isIdle: () => offscreen.isEmpty(),
    /** As if its process had crashed. */
    killNextPage() {
      isNextPageDead = true
    },
    async end() {
      printing.printWindows.disposePrintWindows()
      await offscreen.end()
      rmSync(folder, { recursive: true, force: true })
    },
  }
}

async function nothing() {
  return null
}
