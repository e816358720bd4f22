import type { DevToolsSession } from './devtools/devToolsClient'

const ASK_EVERY_MS = 5000
/** Counted instead of timed: a computer that wakes up has lost time, not patience. */
const MISSED_ANSWERS = 3

/** Asks the page for a sign of life. One that waits for the user owes none. */
export function watchPage(
  session: DevToolsSession,
  report: (change: 'unresponsive' | 'responsive') => void,
  isWaitingForUser: () => boolean,
  askEveryMs = ASK_EVERY_MS,
) {
  let isAsking = false
  let missed = 0

  async function ask() {
    isAsking = true
    try {
      await session.send('Runtime.evaluate', { expression: '0' })
      if (missed >= MISSED_ANSWERS) report('responsive')
    } catch {
      // A page that has crashed or gone is reported as such.
    }
    missed = 0
    isAsking = false
  }

  const timer = setInterval(() => {
    if (!isAsking) void ask()
    else if (!isWaitingForUser() && ++missed === MISSED_ANSWERS) report('unresponsive')
  }, askEveryMs)
  session.once('ended', () => clearInterval(timer))
}
