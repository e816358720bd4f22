import type { DevToolsSession } from './devtools/devToolsClient'

/** Any page can reach the system clipboard, once it believes that it has the focus. */
export async function runWithClipboard(page: DevToolsSession, expression: string) {
  await page.send('Emulation.setFocusEmulationEnabled', { enabled: true })
  try {
    const { result, exceptionDetails } = await page.send('Runtime.evaluate', {
      expression,
      awaitPromise: true,
      returnByValue: true,
    })
    if (exceptionDetails) throw new Error(`The clipboard is out of reach: ${result.description}`)
    return typeof result.value === 'string' ? result.value : ''
  } finally {
    void page.send('Emulation.setFocusEmulationEnabled', { enabled: false })
  }
}
