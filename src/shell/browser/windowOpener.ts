import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { createInterface } from 'node:readline'
import { setTimeout as delay } from 'node:timers/promises'
import { pathToFileURL } from 'node:url'
import { startBrowserProcess, type BrowserProcess } from './browserProcess'
import { prepareBrowserProfile } from './browserProfile'
import type { OpenedTarget } from './windowPage'

/** A browser that has lost its program ends within a second or so. */
const PREDECESSOR_MS = 10_000
const RETRY_MS = 100

export interface OpenerOptions {
  flags: string[]
  /** Where the browser answers other DevTools clients, when a flag opens a port for them. */
  endpointOpened: (endpoint: string) => void
}

/**
 * Opens bare windows of the browser. Each begins with an empty page of ours, by whose address we
 * know it again, and goes on to its real page once our scripts are in place. That costs next to
 * nothing: the browser prepares the same process for both.
 */
export class WindowOpener {
  readonly #profileFolder: string
  readonly #options: OpenerOptions
  readonly #emptyPage: string
  readonly #expected = new Map<string, (target: OpenedTarget) => void>()
  #lastNumber = 0
  /** The browser that shows our windows. */
  #running: BrowserProcess | null = null

  constructor(profileFolder: string, options: OpenerOptions) {
    this.#profileFolder = profileFolder
    this.#options = options
    prepareBrowserProfile(profileFolder)
    const file = join(profileFolder, 'window.html')
    writeFileSync(file, '<!doctype html><title> </title>')
    this.#emptyPage = pathToFileURL(file).href
  }

  /**
   * Starts the browser. With the same profile a second one leaves its window to the first and
   * ends, so that all windows share one process and one storage.
   */
  async open(): Promise<OpenedTarget> {
    const deadline = Date.now() + PREDECESSOR_MS
    for (;;) {
      const address = `${this.#emptyPage}#${++this.#lastNumber}`
      const opened = new Promise<OpenedTarget>((resolve) => this.#expected.set(address, resolve))
      const started = this.#start(address)
      const target = await Promise.race([opened, this.#missed(started)])
      if (target) return target
      // It was left to a browser that was about to end, perhaps of a program that has just ended.
      this.#expected.delete(address)
      if (Date.now() > deadline) throw new Error('浏览器没有打开窗口。')
      await delay(RETRY_MS)
    }
  }

  async end() {
    const running = this.#running
    running?.end()
    await running?.ended
  }

  async #missed(started: BrowserProcess): Promise<null> {
    const code = await started.ended
    if (code !== 0) throw new Error(`浏览器启动失败（${code ?? '已中止'}）。`)
    await this.#running?.ended
    return null
  }

  #start(address: string): BrowserProcess {
    const flags = [...this.#options.flags, `--app=${address}`]
    const started = startBrowserProcess(this.#profileFolder, flags)
    this.#listen(started)
    createInterface(started.messages).on('line', (line) => {
      const [, endpoint] = /^DevTools listening on (\S+)/.exec(line) ?? []
      if (endpoint) this.#options.endpointOpened(endpoint)
    })
    return started
  }

  #listen(process: BrowserProcess) {
    const { browser, session } = process.devtools
    browser.on('Target.attachedToTarget', ({ sessionId, targetInfo }) => {
      this.#running = process
      const { targetId: id, url } = targetInfo
      const take = this.#expected.get(url)
      this.#expected.delete(url)
      if (take) {
        // Its process gets ready while the program still prepares what it will show.
        void session(sessionId).send('Runtime.runIfWaitingForDebugger')
        take({ id, address: url, session: session(sessionId), browser })
      }
      // Pages open no windows; developer tools are the only others that may.
      else if (!url.startsWith('devtools:'))
        void browser.send('Target.closeTarget', { targetId: id })
    })
    browser.once('ended', () => {
      if (this.#running === process) this.#running = null
    })
    const filter = [{ type: 'page' }]
    void browser.send('Target.setAutoAttach', {
      autoAttach: true,
      waitForDebuggerOnStart: true,
      flatten: true,
      filter,
    })
    void browser.send('Target.setDiscoverTargets', { discover: true, filter })
    void browser.send('Browser.grantPermissions', {
      permissions: ['clipboardReadWrite', 'clipboardSanitizedWrite', 'localFonts'],
    })
  }
}
