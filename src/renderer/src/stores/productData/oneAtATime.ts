/** Whoever asks for the work while it runs gets the run that is under way. */
export function oneAtATime(work: () => Promise<void>) {
  let running: Promise<void> | null = null
  return {
    run: () => (running ??= work().finally(() => (running = null))),
    /** However it ends. */
    ended: async () => running?.catch(() => {}),
  }
}
