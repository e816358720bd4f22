/** The bridge script is a classic script that calls `installBridge(transport)`. */
export interface PageTransport {
  request: (channel: string, args: unknown[]) => Promise<unknown>
  /** Returns the function that removes the listener. */
  listen: (channel: string, listener: (payload: unknown) => void) => () => void
}
