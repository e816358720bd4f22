import type { DialogHost } from '../app/hosts'

const WINDOW_SIZE = { width: 800, height: 600 }
const PRINTED = 'printed'

/** Runs in the window before its page. `print` returns when the user has closed the dialog. */
const PRINT_SCRIPT = `function installBridge(transport) {
  addEventListener('load', async () => {
    await document.fonts.ready
    print()
    transport.request('${PRINTED}', [])
  })
}`

/** Only a window that the user sees can open the system's print dialog. */
export function printWithDialog(
  host: Pick<DialogHost, 'openDialogWindow'>,
  file: string,
): Promise<void> {
  return new Promise((resolve, reject) => {
    const window = host.openDialogWindow(
      {
        title: '',
        bounds: WINDOW_SIZE,
        page: { file },
        bridgeScript: PRINT_SCRIPT,
        titleFromPage: true,
        developerTools: false,
        isNavigationAllowed: () => false,
      },
      async (_sender, channel) => {
        if (channel !== PRINTED) return
        resolve()
        window.destroy()
      },
    )
    window.once('closed', () => reject(new Error('打印失败')))
    window.once('pageGone', () => window.destroy())
  })
}
