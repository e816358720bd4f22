/*
 * Joins the browser host, the operating system and an optional test harness into one app object
 * that emits events. What second starters, the two watches and the harness report comes out as
 * events; requests go to the browser or the desktop, and with a harness the dialogs and desktop
 * requests go to the test instead. The data folder is fixed by its first reading, which whenReady
 * and takeSingleInstanceLock both do, so setDataFolder has to come before them.
 */
import { EventEmitter } from 'node:events'
import { join } from 'node:path'
import type { AppEvents, ExpectedWindow, ShellApp } from '../desktopShell'
import { PAGE_DIALOG_WINDOWS } from './dialogs/pageKit'
import { showErrorBox } from './errorBox'
import type { BrowserHost, ProgramFacts } from './hosts'
import { takeInstanceLock } from './instanceLock'
import { openWebAddress, showSelectedInFolder } from './openOutside'
import { watchForResume } from './resumeWatch'
import { watchForSessionEnd } from './sessionEnd'
import { parseSystemEvent, type SystemEvent } from './systemEvents'
import { systemFolders } from './systemFolders'
import { openTestHarness } from './testHarness'

export function createShellApp(facts: ProgramFacts, browser: BrowserHost): ShellApp {
  return new App(facts, browser)
}

class App extends EventEmitter<AppEvents> implements ShellApp {
  readonly folders = systemFolders
  readonly #facts: ProgramFacts
  readonly #browser: BrowserHost
  readonly #harness
  #dataFolder: string
  #isDataFolderInUse = false
  #engineVersion = ''
  #ready: Promise<void> | null = null
  #isReady = false
  #isQuitting = false

  constructor(facts: ProgramFacts, browser: BrowserHost) {
    super()
    this.#facts = facts
    this.#browser = browser
    // An empty VELMORA_DATA_DIR counts as unset, and a packaged program ignores the variable.
    this.#dataFolder =
      (!facts.isPackaged && process.env.VELMORA_DATA_DIR) ||
      join(this.folders.applicationData, facts.dataFolderName)
    this.#harness = openTestHarness(facts)
    this.#harness?.onGone(() => this.exit(0))
  }

  get isPackaged() {
    return this.#facts.isPackaged
  }

  get version() {
    return this.#facts.version
  }

  get runtimeVersions() {
    return { shell: this.version, engine: this.#engineVersion, script: process.versions.node }
  }

  get dataFolder() {
    // Whoever has read the path may already keep files there, so from now on setDataFolder throws.
    this.#isDataFolderInUse = true
    return this.#dataFolder
  }

  setDataFolder(folder: string) {
    if (this.#isDataFolderInUse) throw new Error('The data folder is already in use')
    this.#dataFolder = folder
  }

  isReady() {
    return this.#isReady
  }

  whenReady(expected: ExpectedWindow[] = []) {
    // The first call decides: later ones get the same promise, even a rejected one, and their
    // lists are ignored.
    this.#ready ??= this.#start(expected)
    return this.#ready
  }

  async #start(windows: ExpectedWindow[]) {
    // An empty list stays empty; the dialog windows are added only when the caller expects windows
    // of its own.
    const expected = windows.length > 0 ? [...windows, ...PAGE_DIALOG_WINDOWS] : []
    const { engineVersion } = await this.#browser.start(this.dataFolder, expected)
    this.#engineVersion = engineVersion
    this.#isReady = true
  }

  setModelId(id: string) {
    const { isPackaged, productName: name, programFolder } = this.#facts
    // Unpackaged, the executable is the bare runtime and needs the script too, as in "/bin/node"
    // "/app/main.js".
    const script = isPackaged ? '' : ` "${join(programFolder, 'main.js')}"`
    const iconFile = process.execPath
    this.#browser.setTaskbarIdentity({ id, name, iconFile, command: `"${iconFile}"${script}` })
  }

  async takeSingleInstanceLock() {
    const own = {
      kind: 'secondInstance',
      commandLine: process.argv,
      workingFolder: process.cwd(),
    } as const
    const isFirst = await takeInstanceLock(this.dataFolder, own, (event) => this.#receive(event))
    // A start that did not get the lock sets up no watches.
    if (isFirst) this.#listenToSystem()
    return isFirst
  }

  #listenToSystem() {
    watchForResume(() => this.emit('resume'))
    // While the program starts, nobody has any work yet.
    const { programFolder } = this.#facts
    // emit returns false when nobody listens; then nothing would end the program, so it exits
    // here.
    watchForSessionEnd(programFolder, () => this.emit('sessionEnding') || this.exit(0))
    this.#harness?.listen((message) => {
      const event = parseSystemEvent(message)
      if (event) this.#receive(event)
    })
  }

  #receive(event: SystemEvent) {
    if (event.kind === 'openFile') this.emit('openFile', event.path)
    else if (event.kind === 'secondInstance') {
      this.emit('secondInstance', event.commandLine, event.workingFolder)
    } else this.emit(event.kind)
  }

  quit() {
    // The program quits again when its last window has closed; that is still the same end.
    if (!this.#isQuitting) this.emit('beforeQuit')
    this.#isQuitting = true
    const open = this.#browser.windows()
    // exit does not return, so the lines below run only while windows are open.
    if (open.length === 0) this.exit(0)
    // Registered before the windows are told to close, so that the event cannot be missed.
    this.once('allWindowsClosed', () => this.exit(0))
    for (const window of open) window.close()
  }

  exit(code: number) {
    this.#browser.stop()
    process.exit(code)
  }

  showErrorBox(title: string, message: string) {
    if (this.#harness) void this.#harness.askDialog('error', { title, message })
    else showErrorBox(title, message)
  }

  async openAddress(url: string) {
    if (this.#harness) this.#harness.post({ kind: 'openAddress', url })
    else await openWebAddress(url)
  }

  showInFileManager(path: string) {
    if (this.#harness) this.#harness.post({ kind: 'showInFileManager', path })
    // Without a file manager nothing opens, and the program goes on.
    else showSelectedInFolder(path).catch(() => {})
  }
}
