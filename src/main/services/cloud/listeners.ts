export interface Listeners<Event> {
  /** Answers the function that removes the callback again. */
  subscribe: (callback: (event: Event) => void) => () => void
  /** At once, in the order of subscription; each gets a copy of its own. */
  emit: (event: Event) => void
}

export function createListeners<Event>(): Listeners<Event> {
  const callbacks = new Set<(event: Event) => void>()
  return {
    subscribe(callback) {
      callbacks.add(callback)
      return () => void callbacks.delete(callback)
    },
    emit: (event) => callbacks.forEach((callback) => callback(structuredClone(event))),
  }
}
