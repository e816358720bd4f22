import type { CloudChannel, CloudRequests } from '@bridge/cloud/cloudChannels'

/** The sender has been checked; the arguments are a page's, and unknown until tested. */
export type CloudHandlers = {
  [C in CloudChannel]: (...args: unknown[]) => Promise<ReturnType<CloudRequests[C]>>
}

export type HandlersOf<Group extends string> = Pick<
  CloudHandlers,
  Extract<CloudChannel, `cloud:${Group}:${string}`>
>
