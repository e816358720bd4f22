import { runCommand } from '../commands'
import type { DialogKit } from './dialogKit'

/** Reads its options as JSON, so that no text of ours is ever run as a script. */
const SCRIPT = `
function run([kind, json]) {
  const options = JSON.parse(json)
  const app = Application.currentApplication()
  app.includeStandardAdditions = true
  app.activate()
  const place = {}
  if (options.title) place.withPrompt = options.title
  if (options.folder) place.defaultLocation = Path(options.folder)
  if (kind === 'message') {
    const text = [options.message, options.detail].filter(Boolean).join('\\n\\n')
    return app.displayDialog(text, {
      withTitle: options.title,
      buttons: options.buttons.slice().reverse(),
      defaultButton: options.buttons[options.defaultButton],
      cancelButton: options.buttons[options.cancelButton],
      withIcon: options.type === 'error' ? 'stop' : options.type === 'warning' ? 'caution' : 'note',
    }).buttonReturned
  }
  if (kind === 'openFile') place.ofType = options.filters.flatMap((filter) => filter.extensions)
  if (kind === 'saveFile') place.defaultName = options.name
  const choose = { openFile: 'chooseFile', saveFile: 'chooseFileName', openFolder: 'chooseFolder' }
  return app[choose[kind]](place).toString()
}`

export const macKit: DialogKit = {
  openFile: (options, signal) => ask('openFile', { ...options, ...split(options) }, signal),
  saveFile: (options, signal) => ask('saveFile', { ...options, ...split(options) }, signal),
  openFolder: (options, signal) => ask('openFolder', options, signal),
  async showMessage(options, signal) {
    const position = options.buttons.indexOf((await ask('message', options, signal)) ?? '')
    return position === -1 ? options.cancelButton : position
  },
}

/** Null when the user cancelled: the script then fails. */
async function ask(kind: string, options: object, signal: AbortSignal): Promise<string | null> {
  const args = ['-l', 'JavaScript', '-e', SCRIPT, kind, JSON.stringify(options)]
  const { code, output } = await runCommand('osascript', args, { signal })
  return code === 0 ? output.replace(/\n$/, '') : null
}

function split({ defaultPath = '' }: { defaultPath?: string }) {
  const nameStart = defaultPath.lastIndexOf('/') + 1
  return { folder: defaultPath.slice(0, nameStart), name: defaultPath.slice(nameStart) }
}
