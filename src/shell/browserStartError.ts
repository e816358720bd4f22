/** Its message is written for the user and says what to do. */
export class BrowserStartError extends Error {
  override readonly name = 'BrowserStartError'
}
