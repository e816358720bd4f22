/*
 * Opens a blank page over DevTools, plants the exchange functions in it and returns a handle to
 * them. The steps build on each other: the target's id gives the session, the session evaluates
 * the functions, and each later call names the object they live in.
 */
import type { DevToolsClient } from '../browser/devtools/devToolsClient'
import { createPageExchanges, type PageExchanges } from './pageExchanges'

export type RequestPage = Awaited<ReturnType<typeof openRequestPage>>

/** It stays blank for good: a page from a file could read all other files. */
export async function openRequestPage(
  { browser, session: sessionOf }: DevToolsClient,
  gone: () => void = () => {},
) {
  const { targetId } = await browser.send('Target.createTarget', { url: 'about:blank' })
  const { sessionId } = await browser.send('Target.attachToTarget', { targetId, flatten: true })
  const session = sessionOf(sessionId)
  session.once('ended', gone)
  session.once('Inspector.targetCrashed', gone)
  void session.send('Inspector.enable')
  // Without `returnByValue` the answer is a reference, whose `objectId` keeps leading to the same
  // maps of cancellers and readers.
  const { result: exchanges } = await session.send('Runtime.evaluate', {
    expression: `(${createPageExchanges})()`,
  })

  async function call<Name extends keyof PageExchanges>(
    name: Name,
    ...args: Parameters<PageExchanges[Name]>
  ): Promise<Awaited<ReturnType<PageExchanges[Name]>>> {
    const { result, exceptionDetails } = await session.send('Runtime.callFunctionOn', {
      objectId: exchanges.objectId,
      functionDeclaration: `function (...args) { return this.${name}(...args) }`,
      arguments: args.map((value) => ({ value })),
      awaitPromise: true,
      returnByValue: true,
    })
    if (!exceptionDetails) return result.value
    const description = exceptionDetails.exception?.description ?? exceptionDetails.text
    // The description goes on with a stack; its first line, such as `TypeError: Failed to fetch`,
    // is enough for the caller.
    throw new Error(description.split('\n')[0])
  }

  return {
    call,
    end: (exchangeId: number): Promise<unknown> => call('end', exchangeId),
    close: (): Promise<unknown> => browser.send('Target.closeTarget', { targetId }),
  }
}
