import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, it, onTestFinished } from 'vitest'
import type { DialogHost } from '../app/hosts'
import { startTestDesktop } from '../browser/testing/testDesktop'
import type { ShellWindow } from '../desktopShell'
import { printWithDialog } from './printDialog'

const SLOW_MS = 60_000

it(
  'a page counts as printed when its dialog has closed, not when its window has',
  async () => {
    const desktop = await startTestDesktop()
    const folder = mkdtempSync(join(tmpdir(), 'dialog-'))
    onTestFinished(async () => {
      await desktop.stop()
      rmSync(folder, { recursive: true })
    })
    const file = join(folder, 'labels.html')
    const windows: ShellWindow[] = []
    const host: Pick<DialogHost, 'openDialogWindow'> = {
      openDialogWindow(options, serve) {
        const window = desktop.browser.openDialogWindow(options, serve)
        windows.push(window)
        return window
      },
    }
    // The user closes the dialog at once.
    writeFileSync(file, '<!doctype html><script>print = () => {}</script>')
    await printWithDialog(host, file)
    const pending = printWithDialog(host, file)
    windows.at(-1)?.destroy()
    await expect(pending).rejects.toThrow('打印失败')
    expect(windows.every((window) => window.isDestroyed())).toBe(true)
  },
  SLOW_MS,
)
