import { openPrintDesk as openDesk } from '../../scripts/labels/printDesk'
import type { WindowsAccess } from '@main/services/printing/windows/windowsAccess'

interface LogLine {
  message: string
  detail: unknown
}

/** A print desk whose settings, log and accidents are in the hands of a test. */
export function openPrintDesk(windowsAccess: WindowsAccess | null = null, fontDirectory?: string) {
  const settings = new Map<string, unknown>()
  const logged: LogLine[] = []
  const write = (message: string, detail?: unknown) => void logged.push({ message, detail })
  let isNextPageDead = false
  const desk = openDesk({
    settings,
    log: { info: write, warn: write, error: write },
    windowsAccess,
    fontDirectory,
    pageOpened(page) {
      if (isNextPageDead) page.destroy()
      isNextPageDead = false
    },
  })
  return {
    ...desk,
    settings,
    logged,
    /** As if its process had crashed. */
    killNextPage() {
      isNextPageDead = true
    },
  }
}
