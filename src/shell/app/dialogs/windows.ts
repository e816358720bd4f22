import type { FileDialogOptions } from '../../desktopShell'
import { runCommand } from '../commands'
import type { DialogKit } from './dialogKit'
import { FILE_SCRIPT, FOLDER_SCRIPT, MESSAGE_SCRIPT, PREPARATION } from './windowsScripts'

export const windowsKit: DialogKit = {
  openFile: (options, signal) => ask(FILE_SCRIPT, describeFile('OpenFileDialog', options), signal),
  saveFile: (options, signal) => ask(FILE_SCRIPT, describeFile('SaveFileDialog', options), signal),
  openFolder: (options, signal) => ask(FOLDER_SCRIPT, options, signal),
  async showMessage(options, signal) {
    const answer = await ask(MESSAGE_SCRIPT, options, signal)
    return answer === null ? options.cancelButton : Number(answer)
  },
}

function describeFile(dialog: string, { title, defaultPath = '', filters }: FileDialogOptions) {
  const nameStart = defaultPath.lastIndexOf('\\') + 1
  return {
    dialog,
    title,
    folder: defaultPath.slice(0, nameStart),
    name: defaultPath.slice(nameStart),
    extension: filters[0]?.extensions[0] ?? '',
    filter: filters
      .map(
        ({ name, extensions }) => `${name}|${extensions.map((ending) => `*.${ending}`).join(';')}`,
      )
      .join('|'),
  }
}

/** The options travel as data, so that no text of ours is ever run as a script. */
async function ask(script: string, options: object, signal: AbortSignal): Promise<string | null> {
  const encoded = Buffer.from(PREPARATION + script, 'utf16le').toString('base64')
  const args = ['-NoProfile', '-Sta', '-ExecutionPolicy', 'Bypass', '-EncodedCommand', encoded]
  const env = { VELMORA_DIALOG: JSON.stringify(options) }
  const { code, output } = await runCommand('powershell', args, { env, signal })
  return code === 0 && output !== '' ? output : null
}
