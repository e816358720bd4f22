import type { PageTransport } from '../../pageTransport'
import { tellEach } from '../../tellEach'
import type { ShellMessage } from '../pageMessages'
import { stopBrowserKeys } from './browserKeys'
import { createCopyKeyGuard } from './copyKeys'
import { keepInWindow } from './keepInWindow'
import { openLine } from './line'
import { createTitleKeeper, lendTitle } from './titleKeeper'

const REPORT_KEYS_EVERY_MS = 1000

/**
 * Runs in every frame on every load, before any script of the page. `lineName` is the global
 * under which the browser offers the line to the shell; no script of the page ever sees it.
 */
export default function connectPage(
  lineName: string,
  options: { developerTools: boolean; title: string },
): PageTransport {
  const line = openLine(lineName, receive)
  const waiting = new Map<number, PromiseWithResolvers>()
  const listeners = new Map<string, Set<(payload: unknown) => void>>()
  const keepTitle = createTitleKeeper()
  const guardCopyKeys = createCopyKeyGuard((shortcut) =>
    line.post({ kind: 'copyStopped', shortcut }),
  )
  let lastId = 0

  function receive(message: ShellMessage) {
    if (message.kind === 'title') keepTitle(message.title)
    else if (message.kind === 'copyGuard') guardCopyKeys(message.isGuarded)
    else if (message.kind === 'event') {
      tellEach(listeners.get(message.channel) ?? [], message.payload)
    } else {
      const request = waiting.get(message.id)
      waiting.delete(message.id)
      if (message.kind === 'answer') request?.resolve(message.value)
      else request?.reject(new Error(message.message))
    }
  }

  line.post({ kind: 'started', address: location.href })
  stopBrowserKeys(options)
  if (window === window.top) {
    keepInWindow()
    lendTitle(options.title)
    const reportFocus = () => line.post({ kind: 'focus', hasFocus: document.hasFocus() })
    window.addEventListener('focus', reportFocus)
    window.addEventListener('blur', reportFocus)
    reportFocus()
    reportPrintDialog((isOpen) => line.post({ kind: 'printDialog', isOpen }))
    reportKeys(() => line.post({ kind: 'alive' }))
  }

  return {
    request(channel, args) {
      return new Promise((resolve, reject) => {
        const id = ++lastId
        line.post({ kind: 'request', id, channel, args })
        waiting.set(id, { resolve, reject })
      })
    },
    listen(channel, listener) {
      const known = listeners.get(channel) ?? new Set()
      listeners.set(channel, known.add(listener))
      return () => known.delete(listener)
    },
  }
}

/** A scanner may send so many at once that the page comes to nothing else for minutes. */
function reportKeys(report: () => void) {
  let reportedAt = -Infinity
  window.addEventListener(
    'keydown',
    () => {
      const now = performance.now()
      if (now - reportedAt < REPORT_KEYS_EVERY_MS) return
      reportedAt = now
      report()
    },
    { capture: true },
  )
}

/** The system's print dialog stops the page, which from outside looks just like a hang. */
function reportPrintDialog(report: (isOpen: boolean) => void) {
  const print = window.print.bind(window)
  window.print = () => {
    report(true)
    try {
      print()
    } finally {
      report(false)
    }
  }
}

interface PromiseWithResolvers {
  resolve: (value: unknown) => void
  reject: (error: Error) => void
}
