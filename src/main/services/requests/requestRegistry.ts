import type { RequestChannel, Requests } from '@bridge/contract'
import type { DesktopShell, RequestSender } from '@shell/desktopShell'

type Answer<C extends RequestChannel> = ReturnType<Requests[C]>

/** Arguments come from a page: they are unknown until the handler has tested them. */
export type Handler<C extends RequestChannel> = (
  sender: RequestSender,
  ...args: unknown[]
) => Answer<C> | Promise<Answer<C>>

export interface RequestRegistry {
  handle: <C extends RequestChannel>(channel: C, handler: Handler<C>) => void
  count: () => number
}

/** A channel without a handler rejects: a page must never take silence for success. */
export function createRequestRegistry(shell: Pick<DesktopShell, 'serveRequests'>): RequestRegistry {
  const handlers = new Map<string, Handler<RequestChannel>>()

  shell.serveRequests(async (sender, channel, args) => {
    const handler = handlers.get(channel)
    if (!handler) throw new Error(`没有这个请求通道：${channel}`)
    return handler(sender, ...args)
  })

  return {
    handle(channel, handler) {
      handlers.set(channel, handler as Handler<RequestChannel>)
    },
    count: () => handlers.size,
  }
}
