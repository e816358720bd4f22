import { mkdir, readdir, readFile, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { createApi } from '@bridge/api'
import type { RequestChannel } from '@bridge/contract'
import { openProgram } from './openProgram'

/**
 * The page of the main window, with the real main process behind it. A test plays the user. A data
 * folder is that of an earlier run.
 */
export async function openPage(dataFolder?: string) {
  const { shell, main, ask, program, end } = openProgram({}, dataFolder)
  const listeners = new Set<{ channel: string; listener: (payload: unknown) => void }>()
  const interruptions = new Map<string, () => unknown>()
  const questions: string[] = []
  let pressed: readonly string[] = []
  let chosenPaths: (string | null)[] = []
  const folder = join(shell.app.dataFolder, 'documents')
  await mkdir(folder, { recursive: true })

  // What is not answered is cancelled.
  const choosePath = async () => chosenPaths.shift() ?? null
  Object.assign(shell.dialogs, { openFile: choosePath, saveFile: choosePath })
  shell.dialogs.showMessage = async ({ message, detail, buttons, cancelButton = 0 }) => {
    questions.push(detail ? `${message} ${detail}` : message)
    const position = buttons.findIndex((button) => pressed.includes(button))
    return position < 0 ? cancelButton : position
  }
  main.send = (channel, payload) => {
    for (const entry of listeners) if (entry.channel === channel) entry.listener(payload)
  }

  const api = createApi({
    async request(channel, args) {
      const sent = structuredClone(args)
      const act = interruptions.get(channel)
      interruptions.delete(channel)
      if (act) await act()
      return structuredClone(await ask(main, channel, ...sent))
    },
    listen(channel, listener) {
      const entry = { channel, listener }
      listeners.add(entry)
      return () => void listeners.delete(entry)
    },
  })

  // As the bridge script does before the page's own scripts run.
  Object.defineProperty(globalThis, 'api', { value: api, configurable: true })

  return {
    dataFolder: shell.app.dataFolder,
    window: main,
    settings: program.settings,
    /** A test takes the labels in its place. */
    print: program.print,
    openRequests: program.openRequests,
    settleWork: program.windows.settleWork,
    /** The questions asked since the page was loaded. */
    questions,
    /** The buttons that the user presses from now on, wherever they are offered. */
    press(...buttons: string[]) {
      pressed = buttons
    },
    /** What happens in the page while its next request of this kind is under way, however long. */
    during: (channel: RequestChannel, act: () => unknown) => void interruptions.set(channel, act),
    /** The page's process dies, and the user has the page loaded again. */
    crash() {
      pressed = ['重新载入']
      main.emit('pageGone', { reason: 'crashed', exitCode: 1 })
      questions.length = 0
    },
    /** What the next file dialogs answer. */
    choose(...paths: (string | null)[]) {
      chosenPaths = paths
    },
    path: (name: string) => join(folder, name),
    put: (name: string, text: string) => writeFile(join(folder, name), text),
    text: (name: string) => readFile(join(folder, name), 'utf8'),
    remove: (name: string) => rm(join(folder, name)),
    /** Backups are hidden files. */
    names: async () => (await readdir(folder)).toSorted(),
    end() {
      Reflect.deleteProperty(globalThis, 'api')
      end()
    },
  }
}
