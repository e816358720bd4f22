import { escapeHtml } from '@/core/escapeHtml'
import type { FileDialogOptions, MessageBoxOptions } from '../../desktopShell'
import { runCommand } from '../commands'
import type { DialogKit } from './dialogKit'

export const kdialogKit: DialogKit = {
  openFile: (options, signal) =>
    pickPath(['--getopenfilename', ...place(options)], options.title, signal),
  saveFile: (options, signal) =>
    pickPath(['--getsavefilename', ...place(options)], options.title, signal),
  openFolder: ({ title }, signal) => pickPath(['--getexistingdirectory'], title, signal),

  async showMessage(options, signal) {
    const order = buttonOrder(options)
    const { code } = await runCommand('kdialog', messageArguments(options, order), { signal })
    return order[code ?? -1] ?? options.cancelButton
  },
}

async function pickPath(args: string[], title: string | undefined, signal: AbortSignal) {
  const heading = title ? ['--title', title] : []
  const { code, output } = await runCommand('kdialog', [...heading, ...args], { signal })
  return code === 0 ? output.replace(/\n$/, '') : null
}

function place({ defaultPath, filters }: FileDialogOptions): string[] {
  const lines = filters.map(({ name, extensions }) => {
    const patterns = extensions.flatMap((ending) => [`*.${ending}`, `*.${ending.toUpperCase()}`])
    return `${name} (${patterns.join(' ')})`
  })
  return [defaultPath ?? '.', lines.join('\n')]
}

/** The exit code says which button was pressed: yes, no, cancel. Closing the box is the last. */
function buttonOrder({ buttons, cancelButton }: MessageBoxOptions): number[] {
  const others = buttons.map((_, position) => position).filter((button) => button !== cancelButton)
  return [...others, cancelButton]
}

function messageArguments(options: MessageBoxOptions, order: number[]): string[] {
  const kind = order.length > 2 ? 'yesnocancel' : 'yesno'
  const labels =
    order.length > 2
      ? ['--yes-label', '--no-label', '--cancel-label']
      : ['--yes-label', '--no-label']
  const text = [options.message, options.detail].filter(Boolean).join('\n\n')
  return [
    '--title',
    options.title,
    options.type === 'question' ? `--${kind}` : `--warning${kind}`,
    escapeHtml(text).replaceAll('\n', '<br>'),
    ...labels.flatMap((label, rank) => [label, options.buttons[order[rank] ?? 0] ?? '']),
  ]
}
