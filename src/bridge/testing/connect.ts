/*
 * Builds the real api on a transport held in memory, so that a test can read what the page sent
 * and play the main process. Each request gets the same fixed answer.
 */
import type { PageTransport } from '@shell/pageTransport'
import { createApi } from '../api'

/** The other end of the page's line: notes every request and fires events. */
export function connect(answer: unknown = undefined) {
  const sent: unknown[][] = []
  const listeners = new Set<{ channel: string; listener: (payload: unknown) => void }>()
  const transport: PageTransport = {
    async request(channel, args) {
      sent.push([channel, ...args])
      return answer
    },
    listen(channel, listener) {
      // A new entry for each call keeps two subscriptions of one function apart, and cancelling
      // one leaves the other.
      const entry = { channel, listener }
      listeners.add(entry)
      return () => void listeners.delete(entry)
    },
  }
  const fire = (channel: string, payload?: unknown) => {
    for (const entry of listeners) if (entry.channel === channel) entry.listener(payload)
  }
  return { api: createApi(transport), sent, fire }
}
