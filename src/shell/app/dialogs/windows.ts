import type { FileDialogOptions } from '../../desktopShell'
import { runCommand } from '../commands'
import { windowsTool } from '../windowsTools'
import { commandFailure, type DialogKit, type DialogStage } from './dialogKit'
import { FILE_SCRIPT, FOLDER_SCRIPT, MESSAGE_SCRIPT, PREPARATION } from './windowsScripts'

/** No path holds this character. */
const ANSWERED = '|'

export const windowsKit: DialogKit = {
  openFile: (options, stage) => ask(FILE_SCRIPT, describeFile('OpenFileDialog', options), stage),
  saveFile: (options, stage) => ask(FILE_SCRIPT, describeFile('SaveFileDialog', options), stage),
  openFolder: (options, stage) => ask(FOLDER_SCRIPT, options, stage),
  async showMessage(options, stage) {
    const answer = await ask(MESSAGE_SCRIPT, options, stage)
    // Also a box that was closed names a button.
    if (!answer || !/^\d+$/.test(answer)) throw new Error('PowerShell named no button')
    return Number(answer)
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
async function ask(script: string, options: object, stage: DialogStage): Promise<string | null> {
  const whole = `${PREPARATION}${script}[Console]::Write('${ANSWERED}')`
  const encoded = Buffer.from(whole, 'utf16le').toString('base64')
  const args = ['-NoProfile', '-Sta', '-ExecutionPolicy', 'Bypass', '-EncodedCommand', encoded]
  const env = { VELMORA_DIALOG: JSON.stringify(options) }
  const result = await runCommand(windowsTool('powershell'), args, { env, signal: stage.signal })
  // Only the script says that it has run: what blocks PowerShell may end it with any code.
  if (!result.output.endsWith(ANSWERED)) throw commandFailure('PowerShell', result)
  return result.output.slice(0, -ANSWERED.length) || null
}
