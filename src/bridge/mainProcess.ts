import type { PageTransport } from '@shell/pageTransport'
import type { RequestChannel, Requests } from './contract'

type Answer<C extends RequestChannel> = ReturnType<Requests[C]>

/** `A` narrows an answer whose form one of the arguments decides. */
export type RequestMain = <C extends RequestChannel, A extends Answer<C> = Answer<C>>(
  channel: C,
  ...args: Parameters<Requests[C]>
) => Promise<A>

/** The handlers of the main process are held to the same channel map, so their answers are trusted. */
export function createRequestMain(transport: PageTransport): RequestMain {
  return async <A>(channel: string, ...args: unknown[]) =>
    (await transport.request(channel, args)) as A
}

/** The main process waits for it, but not for long. */
export function answerWhenDone(request: RequestMain, id: number, work: Promise<unknown>): void {
  work.then(
    (answer) => void request('window:answered', id, true, answer),
    () => void request('window:answered', id, false),
  )
}
