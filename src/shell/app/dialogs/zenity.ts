import type { FileFilter, MessageBoxOptions } from '../../desktopShell'
import { runCommand } from '../commands'
import type { DialogKit } from './dialogKit'

export const zenityKit: DialogKit = {
  openFile: (options, signal) => pickPath([...describe(options)], signal),
  saveFile: (options, signal) =>
    pickPath(['--save', '--confirm-overwrite', ...describe(options)], signal),
  openFolder: (options, signal) => pickPath(['--directory', ...describe(options)], signal),

  async showMessage(options, signal) {
    const { code, output } = await runCommand('zenity', messageArguments(options), { signal })
    if (code === 0) return acceptButton(options)
    const extra = options.buttons.indexOf(output.trim())
    return extra === -1 ? options.cancelButton : extra
  },
}

async function pickPath(args: string[], signal: AbortSignal): Promise<string | null> {
  const { code, output } = await runCommand('zenity', ['--file-selection', ...args], { signal })
  return code === 0 ? output.replace(/\n$/, '') : null
}

function* describe(options: {
  title?: string
  defaultPath?: string
  filters?: readonly FileFilter[]
}) {
  if (options.title) yield `--title=${options.title}`
  if (options.defaultPath) yield `--filename=${options.defaultPath}`
  for (const filter of options.filters ?? []) {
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
  if (defaultButton !== cancelButton) return defaultButton
  return buttons.findIndex((_, position) => position !== cancelButton)
}
