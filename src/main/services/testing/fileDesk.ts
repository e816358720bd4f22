/*
 * Wires the real file and autosave services to a new temporary folder and lets a test send them
 * requests as a page would. A request enters through ask or askFrom, passes the registry and
 * reaches the registered handlers, which work on real files. Dialog answers are set beforehand and
 * shared by all dialogs of the desk. A test must call end, or the folder stays behind.
 */
import { mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { createEmptyProject } from '@/core/document/fillDefaults'
import { serializeProject } from '@/core/document/parseProject'
import type { RequestChannel, Requests } from '@bridge/contract'
import type {
  DesktopShell,
  FileDialogOptions,
  RequestHandler,
  ShellWindow,
} from '@shell/desktopShell'
import { createKeyFileSecrets } from '@shell/app/secrets'
import { registerAutosaveHandlers } from '../autosave/autosaveHandlers'
import { createAutosaveService } from '../autosave/autosaveService'
import { createGuards } from '../cloud/fileGuards'
import { NO_SESSION } from '../cloud/printerPolicy'
import { registerFileHandlers } from '../files/fileHandlers'
import { createFileService } from '../files/fileService'
import { createLogService } from '../log/logService'
import { createRequestRegistry } from '../requests/requestRegistry'
import { createSenderRules } from '../requests/senderRules'
import { createSettingsStore } from '../settings/settingsStore'

/** The file requests of a run on a scratch folder; the desktop around them is scripted. */
export async function openFileDesk() {
  const folder = await mkdtemp(join(tmpdir(), 'files-'))
  const dataFolder = join(folder, 'data')
  // Bare objects suffice to tell the two senders apart, but a handler that calls a method on one
  // of them would throw.
  const mainWindow = {} as ShellWindow
  const previewWindow = {} as ShellWindow
  const shown: FileDialogOptions[] = []
  let chosen: string | null = null
  let button = 0
  let request: RequestHandler | undefined

  const choose = async (options: FileDialogOptions) => {
    // Noted before answering, so a test can check with which options the open and save dialogs
    // were shown. The folder dialog below leaves no such trace.
    shown.push(options)
    return chosen
  }
  const dialogs: DesktopShell['dialogs'] = {
    openFile: choose,
    saveFile: choose,
    openFolder: async () => chosen,
    showMessage: async () => button,
  }
  const log = createLogService({ folder: () => dataFolder })
  const files = createFileService({ log, dialogs })
  const settings = createSettingsStore(() => dataFolder, log)
  const guards = createGuards({
    // The guards get a cloud without a session, so no test here needs a network.
    cloud: async () => ({ printerFacts: async () => NO_SESSION, liveClient: null }),
    log,
    secrets: createKeyFileSecrets(() => dataFolder),
    dataFolder,
    desktopExtension: null,
  })
  const autosave = createAutosaveService({ files, log, folder: () => dataFolder, guards })
  const senders = createSenderRules({
    getMainWindow: () => mainWindow,
    getPreviewWindow: () => previewWindow,
  })
  // The registry hands over its single entry point here; keeping it lets askFrom call the handlers
  // without a real shell.
  const registry = createRequestRegistry({ serveRequests: (handler) => (request = handler) })
  registerFileHandlers(registry, { files, guards, autosave, senders })
  registerAutosaveHandlers(registry, { autosave, files, senders })

  // Takes the sender as an argument so that a test can also ask from the preview window or from an
  // inner frame.
  async function askFrom<C extends RequestChannel>(
    sender: { window: ShellWindow; isTopFrame: boolean },
    channel: C,
    ...args: unknown[]
  ): Promise<ReturnType<Requests[C]>> {
    // The answer's type is only asserted: arguments go in unchecked, as they would from a page.
    return (await request?.(sender, channel, args)) as ReturnType<Requests[C]>
  }

  return {
    folder,
    dataFolder,
    files,
    guards,
    log,
    settings,
    shown,
    mainWindow,
    previewWindow,
    askFrom,
    ask: <C extends RequestChannel>(channel: C, ...args: unknown[]) =>
      askFrom({ window: mainWindow, isTopFrame: true }, channel, ...args),
    /** What the user picks in the next dialogs. */
    answerDialogs(path: string | null, messageButton = 0) {
      // The answers hold for every later dialog until the next call, and leaving out the button
      // sets it back to 0.
      chosen = path
      button = messageButton
    },
    path: (name: string) => join(folder, name),
    put: (name: string, data: string | Uint8Array) => writeFile(join(folder, name), data),
    text: (name: string) => readFile(join(folder, name), 'utf8'),
    /** Everything beside the data folder: a temporary file left behind shows here. */
    names: async () => (await readdir(folder)).filter((name) => name !== 'data').toSorted(),
    // Force keeps this from failing when a test has already removed the folder.
    end: () => rm(folder, { recursive: true, force: true }),
  }
}

const EMPTY_PROJECT = createEmptyProject()

/** The text that a page sends: complete, but not laid out as in a file. */
export function projectText(changes: object = {}): string {
  // Changes replace whole top-level entries: a given sheet takes the place of the empty one and is
  // not merged with it.
  return JSON.stringify({ ...EMPTY_PROJECT, ...changes })
}

/**
 * Parsing and serializing again gives the layout of a file, to compare with what a save has
 * written.
 */
export function savedText(text: string): string {
  return serializeProject(JSON.parse(text))
}
