/*
 * Shows macOS dialogs by running one JavaScript for Automation script through osascript. The kit
 * passes the kind of dialog and its options as JSON, and the script prints a path or the label of
 * the pressed button. Cancelling arrives as a script error with a known number, which ask turns
 * into null; other failures throw.
 */
import { runCommand } from '../commands'
import { commandFailure, type DialogKit, type DialogStage } from './dialogKit'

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
  openFile: (options, stage) => ask('openFile', { ...options, ...split(options) }, stage),
  saveFile: (options, stage) => ask('saveFile', { ...options, ...split(options) }, stage),
  openFolder: (options, stage) => ask('openFolder', options, stage),
  // The script reverses the buttons, as macOS lays them out from left to right and the first one
  // belongs at the right.
  async showMessage(options, stage) {
    // The script answers with a label, so it is looked up again; of two equal labels the first
    // would win. Null after Cancel becomes '', is normally not found and gives the cancel button.
    const position = options.buttons.indexOf((await ask('message', options, stage)) ?? '')
    return position === -1 ? options.cancelButton : position
  },
}

/** The script fails with this number when the user cancels. */
const USER_CANCELLED = '(-128)'

/** Null when the user cancelled. */
async function ask(kind: string, options: object, stage: DialogStage): Promise<string | null> {
  // What follows the script reaches its run function as an array: first the kind, then the JSON.
  const args = ['-l', 'JavaScript', '-e', SCRIPT, kind, JSON.stringify(options)]
  const result = await runCommand('osascript', args, { signal: stage.signal })
  // osascript ends its output with one line break, which is not part of the path or label.
  if (result.code === 0) return result.output.replace(/\n$/, '')
  if (result.complaint.includes(USER_CANCELLED)) return null
  throw commandFailure('osascript', result)
}

/**
 * '/a/b.txt' gives folder '/a/' and name 'b.txt'. A bare 'b.txt' gives an empty folder, which the
 * script skips, leaving the start folder to the system.
 */
function split({ defaultPath = '' }: { defaultPath?: string }) {
  const nameStart = defaultPath.lastIndexOf('/') + 1
  return { folder: defaultPath.slice(0, nameStart), name: defaultPath.slice(nameStart) }
}
