import { PageGoneError, type DevToolsSession } from './devtools/devToolsClient'

const ASK_EVERY_MS = 5000
/** Counted instead of timed: a computer that wakes up has lost time, not patience. */
const MISSED_ANSWERS = 3

/**
 * Asks the page for a sign of life. The question waits behind the keys that the page has still to
 * take in, so whatever it says of itself is one too. A page that waits for the user owes none.
 */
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
      noteLife()
    } catch (error) {
      // A page that has crashed or gone is reported as such. One that went on to another document
      // meanwhile has left the question unanswered, and lives.
      if (error instanceof PageGoneError) missed = 0
      else noteLife()
    }
    isAsking = false
  }

  function noteLife() {
    if (missed >= MISSED_ANSWERS) report('responsive')
    missed = 0
  }

  const timer = setInterval(() => {
    if (!isAsking) void ask()
    else if (!isWaitingForUser() && ++missed === MISSED_ANSWERS) report('unresponsive')
  }, askEveryMs)
  session.on('Runtime.bindingCalled', noteLife)
  session.once('ended', () => clearInterval(timer))
}
