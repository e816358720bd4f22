import type { EventEmitter } from 'node:events'
import type { WindowEvents, WindowOptions } from '../desktopShell'
import { fileAddress } from '../fileAddress'
import { PageGoneError, type DevToolsSession } from './devtools/devToolsClient'
import { guardLeaving } from './leaveGuard'
import { PageLine, type PageListener } from './pageLine'
import { watchPage } from './pageWatch'

/** A window of the browser that does not show its page yet. */
export interface OpenedTarget {
  id: string
  /** The address of the empty page that it still shows. */
  address: string
  session: DevToolsSession
  browser: DevToolsSession
  /** All windows go with it. */
  killBrowser: () => void
}

export interface PageSurroundings extends Omit<PageListener, 'isOwn' | 'started' | 'copyStopped'> {
  /** Gives every frame its line to the shell, under this global name. */
  lineName: string
  lineScript: string
}

export interface PageOwner extends Pick<PageListener, 'started'> {
  window: EventEmitter<WindowEvents>
  mayClose: () => boolean
}

/** What the browser calls the end of a page's process, in our words. */
const CLEAN_EXIT = { browser: 'normal', ours: 'clean-exit' }

const STOPPED = 'net::ERR_ABORTED'

export interface WindowPage {
  line: PageLine
  reload: () => void
}

/** Loads the page of a window and reports what becomes of it. */
export function openPage(
  target: OpenedTarget,
  options: WindowOptions,
  surroundings: PageSurroundings,
  owner: PageOwner,
): WindowPage {
  const { id, session } = target
  const address = addressOf(options.page)
  void session.send('Page.enable')
  const line = new PageLine(session, surroundings.lineName, {
    ...surroundings,
    started: owner.started,
    copyStopped: (shortcut) => owner.window.emit('copyShortcutStopped', shortcut),
    isOwn: (started) =>
      started === address || (started !== target.address && options.isNavigationAllowed(started)),
  })
  void session.send('Emulation.setLocaleOverride', { locale: 'zh-CN' })
  void session.send('Page.setLifecycleEventsEnabled', { enabled: true })
  void load(session, address, pageScript(surroundings, options))
  resumeStoppedLoad(target, address, owner.window)

  // Behind the question what to do now, the browser would show a page of its own about the crash.
  let isCovered = false
  reportLife(target, line, owner.window, () => {
    isCovered = true
    void session.send('Page.navigate', { url: target.address })
  })
  watchPage(
    session,
    (change) => owner.window.emit(change),
    () => line.isPrintDialogOpen,
  )
  const loadAgain = guardLeaving(session, id, {
    ...options,
    mayClose: owner.mayClose,
    navigates: () => owner.window.emit('unloaded'),
  })
  function reload() {
    loadAgain(isCovered ? address : null)
    isCovered = false
  }
  return { line, reload }
}

function pageScript(
  { lineName, lineScript }: PageSurroundings,
  { bridgeScript, developerTools, title }: WindowOptions,
): string {
  const transport = `connectPage(${JSON.stringify(lineName)}, ${JSON.stringify({ developerTools, title })})`
  return `(function () {\n${lineScript}\n${bridgeScript}\ninstallBridge(${transport})\n})()`
}

async function load(session: DevToolsSession, url: string, source: string) {
  try {
    // Escape would stop the load. One that was pressed before this still does, hence the tries.
    void session.send('Runtime.evaluate', { expression: 'onkeydown = () => false' })
    // Only a script that the browser has confirmed is there before the page's own.
    await session.send('Page.addScriptToEvaluateOnNewDocument', { source })
    let errorText: string | undefined = STOPPED
    while (errorText === STOPPED) {
      errorText = (await session.send('Page.navigate', { url })).errorText
    }
    if (errorText) throw new Error(`The page cannot be loaded: ${errorText}`)
  } catch (error) {
    // Who closes a window early waits for no page.
    if (!(error instanceof PageGoneError)) throw error
  }
}

/** An Escape that was on its way can also leave the page there, but blank. */
function resumeStoppedLoad(target: OpenedTarget, url: string, window: EventEmitter<WindowEvents>) {
  const { session } = target
  const expression = `location.href !== ${JSON.stringify(target.address)} &&
    document.readyState === 'complete' &&
    !performance.getEntriesByType('navigation')[0]?.loadEventStart`
  async function resume() {
    const answer = await session.send('Runtime.evaluate', { expression }).catch(() => null)
    if (!answer?.result.value) return
    void session.send('Page.navigate', { url })
  }
  session.on('Page.frameStoppedLoading', resume)
  window.once('loaded', () => session.off('Page.frameStoppedLoading', resume))
}

function reportLife(
  { id, session, browser }: OpenedTarget,
  line: PageLine,
  window: EventEmitter<WindowEvents>,
  cover: () => void,
) {
  let isShown = false
  session.on('Runtime.executionContextsCleared', () => window.emit('unloaded'))
  session.on('Page.loadEventFired', () => {
    if (!line.isOpen) return
    // Going back would lead to the empty page.
    void session.send('Page.resetNavigationHistory')
    window.emit('loaded')
  })
  session.on('Page.lifecycleEvent', ({ name, frameId }) => {
    if (isShown || name !== 'firstContentfulPaint' || frameId !== id) return
    isShown = true
    window.emit('firstShown')
  })

  function reportEnd(end: { targetId: string; status: string; errorCode: number }) {
    if (end.targetId !== id) return
    cover()
    const reason = end.status === CLEAN_EXIT.browser ? CLEAN_EXIT.ours : end.status
    window.emit('pageGone', { reason, exitCode: end.errorCode })
  }
  browser.on('Target.targetCrashed', reportEnd)
  session.once('ended', () => browser.off('Target.targetCrashed', reportEnd))
}

function addressOf(page: WindowOptions['page']): string {
  if ('address' in page) return page.address
  const url = new URL(fileAddress(page.file))
  url.hash = page.fragment ?? ''
  return url.href
}
