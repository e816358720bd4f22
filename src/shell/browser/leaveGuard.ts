import type { DevToolsSession } from './devtools/devToolsClient'

/** The browser's question follows the navigation that raised it at once. */
const QUESTION_DELAY_MS = 1000

interface LeaveRules {
  isNavigationAllowed: (url: string) => boolean
  mayClose: () => boolean
  /** The page lives on until the next one is there, but nothing that it begins will be finished. */
  navigates: () => void
}

/**
 * Closing a window, reloading it and going elsewhere all raise the same question in the browser.
 * The returned function reloads the page, or loads another one, without asking anybody.
 */
export function guardLeaving(session: DevToolsSession, pageId: string, rules: LeaveRules) {
  let navigation: { isAllowed: boolean; atMs: number } | null = null

  session.on('Page.frameRequestedNavigation', ({ frameId, url, disposition }) => {
    if (frameId !== pageId || disposition !== 'currentTab') return
    navigation = { isAllowed: rules.isNavigationAllowed(url), atMs: Date.now() }
  })
  // Some keyboards and mice tell the browser itself to reload, past the page: that is no close.
  session.on('Page.frameStartedNavigating', ({ frameId, navigationType }) => {
    const isExpected = navigation !== null && Date.now() - navigation.atMs < QUESTION_DELAY_MS
    if (frameId !== pageId || isExpected || !/^(reload|history)/.test(navigationType)) return
    navigation = { isAllowed: false, atMs: Date.now() }
  })
  session.on('Page.frameNavigated', ({ frame }) => {
    if (frame.id === pageId) navigation = null
  })
  session.on('Page.javascriptDialogOpening', ({ type }) => {
    if (type !== 'beforeunload') return
    const asked = navigation
    navigation = null
    const isNavigation = asked !== null && Date.now() - asked.atMs < QUESTION_DELAY_MS
    const accept = isNavigation ? asked.isAllowed : rules.mayClose()
    if (isNavigation && accept) rules.navigates()
    void session.send('Page.handleJavaScriptDialog', { accept })
  })

  return (otherPage: string | null) => {
    navigation = { isAllowed: true, atMs: Date.now() }
    void (otherPage === null
      ? session.send('Page.reload')
      : session.send('Page.navigate', { url: otherPage }))
  }
}
