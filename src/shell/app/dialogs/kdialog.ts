/*
 * Shows dialogs through the kdialog command. Options become command line arguments, askCommand
 * runs them, and the answer comes back as output for paths or as an exit code for buttons. For
 * message boxes one order of buttons serves both the labels and the reading of the code, so the
 * two cannot drift apart.
 */
import { homedir } from 'node:os'
import { escapeHtml } from '@/core/escapeHtml'
import type { FileDialogOptions, MessageBoxOptions } from '../../desktopShell'
import { DIALOG_TITLES, type DialogKit, type DialogStage } from './dialogKit'
import { askCommand } from './linuxCommand'

export const kdialogKit: DialogKit = {
  openFile: (options, stage) =>
    pickPath(['--getopenfilename', ...place(options)], options.title ?? DIALOG_TITLES.open, stage),
  saveFile: (options, stage) =>
    pickPath(['--getsavefilename', ...place(options)], options.title ?? DIALOG_TITLES.save, stage),
  openFolder: ({ title, folder = homedir() }, stage) =>
    pickPath(['--getexistingdirectory', folder], title ?? DIALOG_TITLES.folder, stage),

  async showMessage(options, stage) {
    const order = buttonOrder(options)
    // The 2 admits the third button's code; file dialogs keep the limit of 1.
    const { code } = await askCommand('kdialog', messageArguments(options, order), stage, 2)
    // With two buttons, code 2 has no place in the order and becomes the cancel button.
    return order[code] ?? options.cancelButton
  },
}

async function pickPath(args: string[], title: string, stage: DialogStage) {
  const { code, output } = await askCommand('kdialog', ['--title', title, ...args], stage)
  // Code 1 is Cancel here; failures have already thrown in askCommand.
  return code === 0 ? output : null
}

function place({ defaultPath, filters }: FileDialogOptions): string[] {
  const lines = filters.map(({ name, extensions }) => {
    const patterns = extensions.flatMap((ending) => [`*.${ending}`, `*.${ending.toUpperCase()}`])
    return `${name} (${patterns.join(' ')})`
  })
  // The start place cannot be left out, because kdialog takes the filter as the argument after it.
  // Filters are separated by line breaks.
  return [defaultPath ?? '.', lines.join('\n')]
}

/** The exit code says which button was pressed: yes, no, cancel. Closing the box is the last. */
function buttonOrder({ buttons, cancelButton }: MessageBoxOptions): number[] {
  // Three buttons with cancelButton 2 give [0, 1, 2]; two buttons with cancelButton 0 give [1, 0].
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
  // The text is escaped before the line breaks become <br>, or the tags would be escaped too. For
  // a single button both labels fall back to buttons[0].
  return [
    '--title',
    options.title,
    options.type === 'question' ? `--${kind}` : `--warning${kind}`,
    escapeHtml(text).replaceAll('\n', '<br>'),
    ...labels.flatMap((label, rank) => [label, options.buttons[order[rank] ?? 0] ?? '']),
  ]
}
