/*
 * Passes each dialog to the test harness under its name and reduces the reply to what a real
 * dialog could return.
 */
import type { TestHarness } from '../testHarness'
import type { DialogKit } from './dialogKit'

/** A test answers in the user's place; an answer that fits no question cancels. */
export function createScriptedKit(harness: TestHarness): DialogKit {
  async function askPath(dialog: string, options: object) {
    const answer = await harness.askDialog(dialog, options)
    return typeof answer === 'string' ? answer : null
  }
  return {
    openFile: (options) => askPath('openFile', options),
    saveFile: (options) => askPath('saveFile', options),
    openFolder: (options) => askPath('openFolder', options),
    async showMessage(options, { signal }) {
      // Resolves with the abort event, which is not a number. A withdrawn question therefore ends
      // like a cancelled one, even if the harness never replies.
      const withdrawn = new Promise((resolve) => signal.addEventListener('abort', resolve))
      const answer = await Promise.race([harness.askDialog('message', options), withdrawn])
      return typeof answer === 'number' ? answer : options.cancelButton
    },
  }
}
