import { type ChildProcess, fork } from 'node:child_process'
import { randomUUID } from 'node:crypto'
import { existsSync, mkdirSync, mkdtempSync, readFileSync, writeFileSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { type Browser, connect, type Page } from 'puppeteer-core'
import { NativeDialogs } from './nativeDialogs'
import { pressAsReader } from './pointer'
import { signalTree } from './processTree'

export interface StartOptions {
  brand?: 'brenvik' | 'norlune'
  /** What a user would hand over on the command line. */
  files?: string[]
  /** Keep it to start again with the same settings and backups. */
  dataFolder?: string
  workingFolder?: string
  env?: Record<string, string>
  /** Meets the tour, which every other start has behind it. */
  isFirstStart?: boolean
}

const PAGE_WAIT_MS = 20_000
const LOOK_AGAIN_MS = 20

/** The real program, driven as a user would: its pages, its native dialogs, its end. */
export class RunningProgram {
  readonly dialogs: NativeDialogs
  /** The exit code; null when the process was killed. */
  readonly ended: Promise<number | null>
  private readonly connections: Browser[] = []
  /** Another one when the browser was started again. */
  private endpoint: Promise<string>

  constructor(
    private readonly process: ChildProcess,
    readonly dataFolder: string,
    private readonly ownsFolder: boolean,
  ) {
    this.dialogs = new NativeDialogs(process)
    this.ended = new Promise((resolve) => process.once('exit', resolve))
    this.endpoint = new Promise((resolve) => {
      process.on('message', (message: { kind?: string; endpoint?: string }) => {
        if (message.kind !== 'browser' || !message.endpoint) return
        resolve(message.endpoint)
        this.endpoint = Promise.resolve(message.endpoint)
      })
    })
  }

  mainPage(): Promise<Page> {
    return this.page(isMainPage)
  }

  previewPage(): Promise<Page> {
    return this.page(isPreviewPage)
  }

  /**
   * The close button of the title bar. No script runs in the page for it: to the browser each one
   * would count as a touch by the user, without which it closes pages that object.
   */
  async closeMainWindow(): Promise<void> {
    const connection = await this.connect()
    const main = await connection.waitForTarget((target) => isMainPage(target.url()))
    const session = await main.createCDPSession()
    // Unanswered when the window goes.
    session.send('Page.close').catch(() => {})
  }

  /** The text of the main window's title bar, read from outside the page. */
  async windowTitle(): Promise<string> {
    const connection = await this.connect()
    const session = await connection.target().createCDPSession()
    const { targetInfos } = await session.send('Target.getTargets')
    return targetInfos.find(({ url }) => isMainPage(url))?.title ?? ''
  }

  /** Plays the operating system: a file to open, an activation, a return from sleep. */
  tell(message: object): void {
    this.process.send(message)
  }

  /** Like `tell`, for what the program confirms: settles when it has been done. */
  ask(message: object): Promise<void> {
    const id = randomUUID()
    return new Promise((resolve) => {
      const onMessage = (answer: { kind?: string; id?: unknown }) => {
        if (answer.kind !== 'done' || answer.id !== id) return
        this.process.off('message', onMessage)
        resolve()
      }
      this.process.on('message', onMessage)
      this.tell({ ...message, id })
    })
  }

  /** As the system tells every process that the session ends, or a terminal only those it started. */
  endSession(signal: NodeJS.Signals): void {
    const { pid } = this.process
    if (!pid) return
    if (signal === 'SIGTERM') signalTree(pid, signal)
    else process.kill(-pid, signal)
  }

  /** Pulls the plug on every process at once. */
  async killHard(): Promise<void> {
    await Promise.all(this.connections.map((connection) => connection.disconnect()))
    if (this.process.pid) signalTree(this.process.pid, 'SIGKILL')
    await this.ended
  }

  async stop(): Promise<void> {
    await this.killHard()
    if (this.ownsFolder) await rm(this.dataFolder, { recursive: true, force: true, maxRetries: 5 })
  }

  // A page that crashed stays dead for the connection that saw it: each call looks afresh.
  private async page(isWanted: (url: string) => boolean): Promise<Page> {
    const deadline = Date.now() + PAGE_WAIT_MS
    for (;;) {
      const connection = await this.connect()
      try {
        return await readyPage(connection, isWanted)
      } catch (error) {
        if (Date.now() > deadline) throw error
      }
    }
  }

  private async connect(): Promise<Browser> {
    const connection = await connect({
      browserWSEndpoint: await this.endpoint,
      defaultViewport: null,
    })
    this.connections.push(connection)
    return connection
  }
}

const isPreviewPage = (url: string) => url.includes('/pages/index.html#/preview')
const isMainPage = (url: string) => url.includes('/pages/index.html') && !isPreviewPage(url)

async function readyPage(browser: Browser, isWanted: (url: string) => boolean): Promise<Page> {
  const target = await browser.waitForTarget((candidate) => isWanted(candidate.url()), {
    timeout: PAGE_WAIT_MS,
  })
  const page = await target.page()
  if (!page) throw new Error('The window has no page')
  await page.waitForFunction('typeof api === "object" && document.readyState === "complete"', {
    polling: LOOK_AGAIN_MS,
  })
  pressAsReader(page)
  return page
}

export function startProgram(options: StartOptions = {}): RunningProgram {
  const dataFolder = options.dataFolder ?? mkdtempSync(join(tmpdir(), 'velmora-test-'))
  if (!options.isFirstStart) markAsLaunched(dataFolder)
  const program = fileURLToPath(
    new URL(`../../out/${options.brand ?? 'brenvik'}/main.js`, import.meta.url),
  )
  const child = fork(program, options.files ?? [], {
    cwd: options.workingFolder ?? dataFolder,
    env: { ...process.env, ...options.env, VELMORA_HARNESS: '1', VELMORA_DATA_DIR: dataFolder },
    stdio: ['ignore', 'inherit', 'inherit', 'ipc'],
    // A process group of its own, so that all of it can be killed at once.
    detached: true,
    execArgv: [],
  })
  return new RunningProgram(child, dataFolder, options.dataFolder === undefined)
}

function markAsLaunched(dataFolder: string): void {
  const path = join(dataFolder, 'config.json')
  const settings = existsSync(path) ? JSON.parse(readFileSync(path, 'utf8')) : {}
  // Settings that have the mark stay untouched: a running program may own them.
  if ('hasLaunched' in settings) return
  mkdirSync(dataFolder, { recursive: true })
  writeFileSync(path, JSON.stringify({ ...settings, hasLaunched: true }))
}
