import type { Page } from 'puppeteer-core'

/** Measures from now on how long the page lets a message wait: so long it answers no user. */
export async function watchStops(page: Page) {
  const watch = await page.evaluateHandle(() => {
    const { port1, port2 } = new MessageChannel()
    let [last, longest] = [performance.now(), 0]
    port1.addEventListener('message', () => {
      const now = performance.now()
      longest = Math.max(longest, now - last)
      last = now
      port2.postMessage(null)
    })
    port1.start()
    port2.postMessage(null)
    return { end: () => (port1.close(), Math.max(longest, performance.now() - last)) }
  })
  return { longestMs: () => watch.evaluate((it) => it.end()) }
}
