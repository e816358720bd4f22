import type { PageTransport } from '@shell/pageTransport'
import { tellEach } from '@shell/tellEach'
import type { EventChannel, Events } from './contract'

type Callback<T> = (payload: T) => void
type Subscribe<T> = (callback: Callback<T>) => Cancel
export type Cancel = () => void

/** Malformed payloads are dropped before any page code sees them. */
type PayloadTest<C extends EventChannel> = (payload: unknown) => payload is Events[C]

/** One listener serves all callbacks, each of them once however often it subscribed. */
export function sharedEvent<C extends EventChannel>(
  transport: PageTransport,
  channel: C,
  isValid: PayloadTest<C>,
): Subscribe<Events[C]> {
  const callbacks = new Set<Callback<Events[C]>>()
  let isListening = false

  return (callback) => {
    assertCallback(callback)
    if (!isListening) {
      transport.listen(channel, (payload) => {
        if (isValid(payload)) tellEach(callbacks, payload)
      })
      isListening = true
    }
    callbacks.add(callback)
    return () => {
      callbacks.delete(callback)
    }
  }
}

/** Every subscription has a listener of its own, also when the same callback comes twice. */
export function separateEvent<C extends EventChannel>(
  transport: PageTransport,
  channel: C,
  isValid: PayloadTest<C>,
): Subscribe<Events[C]> {
  return (callback) => {
    assertCallback(callback)
    return transport.listen(channel, (payload) => {
      if (isValid(payload)) callback(payload)
    })
  }
}

/**
 * Remembers from now on what arrives, and gives the latest to every new callback: a page builds
 * its screens only after the first event has come.
 */
export function withReplay<T>(subscribe: Subscribe<T>): Subscribe<T> {
  let latest: { payload: T } | null = null
  subscribe((payload) => {
    latest = { payload }
  })

  return (callback) => {
    const cancel = subscribe(callback)
    if (latest) callback(latest.payload)
    return cancel
  }
}

export function assertCallback(callback: unknown): void {
  if (typeof callback !== 'function') throw new TypeError('callback 必须是函数')
}
