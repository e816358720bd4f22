import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { createInterface } from 'node:readline'
import { setTimeout as delay } from 'node:timers/promises'
import { escapeHtml } from '@/core/escapeHtml'
import { BrowserStartError } from '../browserStartError'
import { fileAddress } from '../fileAddress'
import { OFFLINE_FLAGS, startBrowserProcess, type BrowserProcess } from './browserProcess'
import { prepareBrowserProfile, type Placement } from './browserProfile'
import { dressOnSight, type FirstLook } from './firstLook'
import { removeProfile } from './scratchProfiles'
import type { OpenedTarget } from './windowPage'

/** A browser that has lost its program ends within a second or so. */
const PAUSES_MS = [0, 200, 600, 1800, 5400]
/** Enough for an old computer that has just been switched on. */
const DEADLINE_MS = 45_000
/** The exit code of a browser that found its profile still held by one that was just ending. */
const PROFILE_IN_USE = 21

const ADVICE =
  '请重启电脑后再试；仍然不行时，请更新 Microsoft Edge 或 Google Chrome，并请管理员确认没有禁用浏览器的远程调试（RemoteDebuggingAllowed 策略）。'

/** Each kind has an empty page of its own, by whose address the browser finds its place. */
interface WindowKind extends FirstLook {
  /** Part of a file's name. */
  kind: string
}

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
  /** By the fragment of the address: the rest the browser may spell in its own way. */
  readonly #expected = new Map<string, (target: OpenedTarget) => void>()
  #lastNumber = 0
  /** The browser that shows our windows. */
  #running: BrowserProcess | null = null

  constructor(
    profileFolder: string,
    options: OpenerOptions,
    places: Record<string, Omit<Placement, 'address'>>,
  ) {
    this.#profileFolder = profileFolder
    this.#options = options
    const placements = Object.entries(places).map(([kind, place]) => ({
      ...place,
      address: fileAddress(this.#emptyPageOf(kind)),
    }))
    prepareBrowserProfile(profileFolder, placements)
  }

  /**
   * Starts the browser. With the same profile a second one leaves its window to the first and
   * ends, so that all windows share one process and one storage.
   */
  async open({ kind, ...look }: WindowKind): Promise<OpenedTarget> {
    const page = this.#emptyPageOf(kind)
    writeFileSync(page, emptyPage(look.title))
    const late = new Promise<'late'>((resolve) => setTimeout(resolve, DEADLINE_MS, 'late').unref())
    for (const pauseMs of PAUSES_MS) {
      if (pauseMs > 0) await delay(pauseMs)
      const fragment = `#${++this.#lastNumber}`
      const opened = new Promise<OpenedTarget>((resolve) => this.#expected.set(fragment, resolve))
      const started = this.#start(fileAddress(page) + fragment)
      const stopDressing = dressOnSight(fileAddress(page), look)
      const ends = [opened, this.#missed(started), late]
      const outcome = await Promise.race(ends).finally(stopDressing)
      this.#expected.delete(fragment)
      if (outcome === 'late') {
        if (started !== this.#running) started.kill()
        break
      }
      // Else it was left to a browser that was about to end, perhaps of a program that just has.
      if (outcome) return outcome
    }
    throw new BrowserStartError(`浏览器没有打开窗口。${ADVICE}`)
  }

  async end() {
    const running = this.#running
    running?.end()
    await running?.ended
  }

  #emptyPageOf(kind: string): string {
    return join(this.#profileFolder, `${kind}.html`)
  }

  async #missed(started: BrowserProcess): Promise<null> {
    const code = await started.ended
    if (code !== 0 && code !== PROFILE_IN_USE)
      throw new BrowserStartError(`浏览器启动失败（${code ?? '已中止'}）。${ADVICE}`)
    await this.#running?.ended
    return null
  }

  #start(address: string): BrowserProcess {
    const flags = [...OFFLINE_FLAGS, ...this.#options.flags, `--app=${address}`]
    const started = startBrowserProcess(this.#profileFolder, flags)
    // One that leaves its window to the first leaves it 4 MB of measurements, too.
    const measurements = join(this.#profileFolder, 'DeferredBrowserMetrics')
    void started.ended.then(() => removeProfile(measurements))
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
      const fragment = /^file:[^#]*(#\d+)$/.exec(url)?.[1] ?? ''
      const take = this.#expected.get(fragment)
      this.#expected.delete(fragment)
      if (take) {
        // Its process gets ready while the program still prepares what it will show.
        void session(sessionId).send('Runtime.runIfWaitingForDebugger')
        take({
          id,
          address: url,
          session: session(sessionId),
          browser,
          killBrowser: process.kill,
        })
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

function emptyPage(title: string): string {
  return `<!doctype html><meta charset="utf-8"><title>${escapeHtml(title)}</title>`
}
