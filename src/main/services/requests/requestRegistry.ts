import type { RequestChannel, Requests } from '@bridge/contract'
import type { DesktopShell, RequestSender } from '@shell/desktopShell'

type Answer<C extends RequestChannel> = ReturnType<Requests[C]>

/** Arguments come from a page: they are unknown until the handler has tested them. */
type Handler<C extends RequestChannel> = (
  sender: RequestSender,
  ...args: unknown[]
) => Answer<C> | Promise<Answer<C>>

type GroupHandler = (sender: RequestSender, channel: string, args: unknown[]) => Promise<unknown>

export interface RequestRegistry {
  handle: <C extends RequestChannel>(channel: C, handler: Handler<C>) => void
  /** For every channel that begins so: which there are may be known only when one is asked. */
  handleGroup: (prefix: string, handler: GroupHandler) => void
  count: () => number
}

/** A channel without a handler rejects: a page must never take silence for success. */
export function createRequestRegistry(shell: Pick<DesktopShell, 'serveRequests'>): RequestRegistry {
  const handlers = new Map<string, Handler<RequestChannel>>()
  const groups = new Map<string, GroupHandler>()

  shell.serveRequests(async (sender, channel, args) => {
    const handler = handlers.get(channel)
    if (handler) return handler(sender, ...args)
    const group = [...groups.keys()].find((prefix) => channel.startsWith(prefix)) ?? ''
    return (groups.get(group) ?? refuseChannel)(sender, channel, args)
  })

  return {
    handle(channel, handler) {
      handlers.set(channel, handler as Handler<RequestChannel>)
    },
    handleGroup(prefix, handler) {
      groups.set(prefix, handler)
    },
    count: () => handlers.size + groups.size,
  }
}

export async function refuseChannel(_sender: RequestSender, channel: string): Promise<never> {
  throw new Error(`没有这个请求通道：${channel}`)
}
