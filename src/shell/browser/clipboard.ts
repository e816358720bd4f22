import type { ShellClipboard } from '../desktopShell'
import type { DevToolsSession } from './devtools/devToolsClient'

/** The program that owns the clipboard may hang. A large sheet takes a second or two. */
const LONGEST_MS = 10_000

/** Any page can reach the system clipboard, as long as it believes that it has the focus. */
export function createClipboard(frontPage: () => Promise<DevToolsSession>): ShellClipboard {
  async function run(expression: string): Promise<string> {
    const page = await frontPage()
    const timeUp = new Promise<never>((_, reject) => {
      setTimeout(reject, LONGEST_MS, new Error('The clipboard gives no answer')).unref()
    })
    void page.send('Emulation.setFocusEmulationEnabled', { enabled: true })
    const options = { expression, awaitPromise: true, returnByValue: true }
    try {
      const answer = await Promise.race([page.send('Runtime.evaluate', options), timeUp])
      const { result, exceptionDetails } = answer
      if (exceptionDetails) throw new Error(`The clipboard is out of reach: ${result.description}`)
      return typeof result.value === 'string' ? result.value : ''
    } finally {
      void page.send('Emulation.setFocusEmulationEnabled', { enabled: false })
    }
  }

  return {
    readText: () => run('navigator.clipboard.readText()'),
    clear: async () => void (await run('navigator.clipboard.writeText("")')),
  }
}
