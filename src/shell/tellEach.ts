/** A listener that throws is reported like any uncaught error, and silences no other. */
export function tellEach<T>(listeners: Iterable<(payload: T) => void>, payload: T): void {
  for (const listener of listeners) {
    try {
      listener(payload)
    } catch (error) {
      reportError(error)
    }
  }
}
