import { readFile } from 'node:fs/promises'
import { pathToFileURL } from 'node:url'
import type { DevToolsSession } from '../browser/devtools/devToolsClient'
import { withPatience } from '../browser/patience'
import type { OffscreenPage, Painting, Size } from '../desktopShell'
import type { HeadlessTarget } from './headlessBrowser'
import { readPng } from './readPng'

/** The browser drops the connection at a message of 100 MB; escapes make a text longer. */
const MAX_SENT_LENGTH = 30_000_000

/**
 * The browser lays printed pages out in whole pixels of a quarter of a millimetre: frames lose half
 * their width, and texts move. So pages are laid out larger, and shrunk as they are printed.
 */
const PRINT_ZOOM = 4

interface PageOwner {
  closed: () => void
  killBrowser: () => void
}

export class HeadlessPage implements OffscreenPage {
  readonly #opening: Promise<HeadlessTarget>
  readonly #owner: PageOwner
  #isDestroyed = false
  #hasDocument = false

  constructor(
    readonly scale: number,
    opening: Promise<HeadlessTarget>,
    owner: PageOwner,
  ) {
    this.#owner = owner
    this.#opening = opening.then((target) => this.#watch(target))
    this.#opening.catch(() => this.#end())
  }

  isDestroyed() {
    return this.#isDestroyed
  }

  destroy() {
    this.#end()
    // One that never opened, or went with its browser, needs no closing.
    this.#opening.then(closeTarget, () => {})
  }

  async setSize({ width, height }: Size) {
    await this.#ask('Emulation.setDeviceMetricsOverride', {
      width,
      height,
      deviceScaleFactor: 0,
      mobile: false,
    })
  }

  async load(file: string) {
    const text = this.#hasDocument ? await readFile(file, 'utf8') : null
    // Going to another page would load the fonts again, which takes longer than painting a label.
    if (text !== null && text.length <= MAX_SENT_LENGTH) await this.#replaceDocument(text)
    else await this.#navigate(pathToFileURL(file).href)
    this.#hasDocument = true
  }

  async #replaceDocument(html: string) {
    const { frameTree } = await this.#ask('Page.getFrameTree')
    await this.#ask('Page.setDocumentContent', { frameId: frameTree.frame.id, html })
  }

  async #navigate(url: string) {
    const { errorText } = await this.#ask('Page.navigate', { url })
    if (errorText) throw new Error(`The page cannot be loaded: ${errorText}`)
    // The browser reports the end of loading too, but not always to a page that is just opening.
    await this.run(async () => {
      if (document.readyState !== 'loading') return
      await new Promise((resolve) => document.addEventListener('DOMContentLoaded', resolve))
    })
  }

  async run<Args extends unknown[], Answer>(
    script: (...args: Args) => Answer,
    ...args: Args
  ): Promise<Awaited<Answer>> {
    const { result, exceptionDetails } = await this.#ask('Runtime.evaluate', {
      expression: `(${script})(...${JSON.stringify(args)})`,
      awaitPromise: true,
      returnByValue: true,
    })
    if (exceptionDetails) {
      throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text)
    }
    // What the function answers here is what it answers there.
    return result.value
  }

  async paint(): Promise<Painting> {
    const { data } = await this.#ask('Page.captureScreenshot', { optimizeForSpeed: true })
    return readPng(Buffer.from(data, 'base64'))
  }

  async toPdf({ width, height }: Size) {
    await this.run((zoom) => void (document.documentElement.style.zoom = zoom), `${PRINT_ZOOM}`)
    const { data } = await this.#ask('Page.printToPDF', {
      scale: 1 / PRINT_ZOOM,
      paperWidth: width,
      paperHeight: height,
      marginTop: 0,
      marginBottom: 0,
      marginLeft: 0,
      marginRight: 0,
      preferCSSPageSize: true,
      printBackground: true,
      // The structure of a text for readers, of which labels have none, takes more than the pages.
      generateTaggedPDF: false,
    })
    return Buffer.from(data, 'base64')
  }

  /** A browser that hangs is ended, which fails whoever waits; the next page gets another one. */
  readonly #ask: DevToolsSession['send'] = (method, ...params) => {
    const answer = this.#opening.then(({ session }) => session.send(method, ...params))
    return withPatience(answer, this.#owner.killBrowser)
  }

  #watch(target: HeadlessTarget) {
    const { session } = target
    session.once('ended', () => this.#end())
    // A crashed page answers nothing any more; a closed one at least says so.
    session.once('Inspector.targetCrashed', () => this.destroy())
    void session.send('Inspector.enable')
    void session.send('Page.enable')
    return target
  }

  #end() {
    if (this.#isDestroyed) return
    this.#isDestroyed = true
    this.#owner.closed()
  }
}

function closeTarget({ id, browser }: HeadlessTarget) {
  void browser.send('Target.closeTarget', { targetId: id })
}
