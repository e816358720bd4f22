/** For the last steps of a clean-up, after which nothing can be done about a failure. */
export async function settled(step: Promise<unknown>): Promise<void> {
  await step.catch(() => undefined)
}
