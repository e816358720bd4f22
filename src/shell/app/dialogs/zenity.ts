/*
 * Shows dialogs through the `zenity` command and reads the result from its exit code and output.
 * `describe` builds the arguments shared by the path dialogs, and `pickPath` runs them. A message
 * box needs a mapping in both directions, because the command reports accepting, cancelling or a
 * label, while callers expect a position in `buttons`.
 */
import { homedir } from 'node:os'
import type { FileFilter, MessageBoxOptions } from '../../desktopShell'
import { DIALOG_TITLES, type DialogKit, type DialogStage } from './dialogKit'
import { askCommand } from './linuxCommand'

export const zenityKit: DialogKit = {
  openFile: (options, stage) => pickPath([...describe('open', options)], stage),
  // The command asks about replacing an existing file itself, so no second question follows here.
  saveFile: (options, stage) =>
    pickPath(['--save', '--confirm-overwrite', ...describe('save', options)], stage),
  // It would begin with the files used last, where no folder can be chosen.
  openFolder: ({ title, folder = homedir() }, stage) =>
    pickPath(['--directory', ...describe('folder', { title, defaultPath: `${folder}/` })], stage),

  async showMessage(options, stage) {
    const { code, output } = await askCommand('zenity', messageArguments(options), stage)
    if (code === 0) return acceptButton(options)
    // An extra button also ends with a failing code but prints its label; plain cancelling prints
    // none. With 保存, 不保存 and 取消, the output 不保存 gives position 1. Labels must differ for this to
    // work.
    const extra = options.buttons.indexOf(output.trim())
    return extra === -1 ? options.cancelButton : extra
  },
}

async function pickPath(args: string[], stage: DialogStage): Promise<string | null> {
  const { code, output } = await askCommand('zenity', ['--file-selection', ...args], stage)
  return code === 0 ? output : null
}

function* describe(
  purpose: keyof typeof DIALOG_TITLES,
  options: {
    title?: string
    defaultPath?: string
    filters?: readonly FileFilter[]
  },
) {
  yield `--title=${options.title ?? DIALOG_TITLES[purpose]}`
  if (options.defaultPath) yield `--filename=${options.defaultPath}`
  for (const filter of options.filters ?? []) {
    // The patterns heed case, so `bvkp` becomes `*.bvkp *.BVKP`.
    const patterns = filter.extensions.flatMap((ending) => [
      `*.${ending}`,
      `*.${ending.toUpperCase()}`,
    ])
    yield `--file-filter=${filter.name} | ${patterns.join(' ')}`
  }
}

/** The command knows one button that accepts, one that cancels, and extra ones. */
function messageArguments(options: MessageBoxOptions): string[] {
  const { buttons, cancelButton, defaultButton } = options
  const accept = acceptButton(options)
  const extra = buttons.filter((_, position) => position !== accept && position !== cancelButton)
  // If cancelling is the default, the accepting button is a different one, and `--default-cancel`
  // moves the focus back.
  return [
    '--question',
    '--no-markup',
    `--title=${options.title}`,
    `--text=${[options.message, options.detail].filter(Boolean).join('\n\n')}`,
    `--ok-label=${buttons[accept]}`,
    `--cancel-label=${buttons[cancelButton]}`,
    ...extra.map((label) => `--extra-button=${label}`),
    ...(defaultButton === cancelButton ? ['--default-cancel'] : []),
  ]
}

function acceptButton({ buttons, cancelButton, defaultButton }: MessageBoxOptions): number {
  // With the default and cancel both at 1 of two buttons, position 0 accepts.
  if (defaultButton !== cancelButton) return defaultButton
  return buttons.findIndex((_, position) => position !== cancelButton)
}
