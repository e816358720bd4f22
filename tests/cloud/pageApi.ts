/*
 * Builds the source text of a call from the properties read on the way to it, then runs it in the
 * page.
 */
import type { Page } from 'puppeteer-core'
import type { Api } from '@bridge/api'

/** The page's `api`, called from the test: `apiOf(page).cloud.listTasks()`. Not for subscriptions. */
export function apiOf(page: Page): Api {
  const memberAt = (path: string[]): unknown =>
    new Proxy(() => {}, {
      // With a `then`, `await` would take the proxy for a promise.
      get: (_, name) => (name === 'then' ? undefined : memberAt([...path, String(name)])),
      apply: (_, __, args: unknown[]) => {
        const texts = args.map((arg) => JSON.stringify(arg) ?? 'undefined')
        return page.evaluate(`${path.join('.')}(${texts.join()})`)
      },
    })
  return memberAt(['api']) as Api
}
