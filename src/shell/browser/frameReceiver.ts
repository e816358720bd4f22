import { randomUUID } from 'node:crypto'
import { rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { DevToolsSession } from './devtools/devToolsClient'

/** From here on a file is the faster way into a page. */
const LONG_TEXT = 100_000

/** The way back into one frame of a page, which only we hold. Texts arrive in their order. */
export class FrameReceiver {
  readonly #session: DevToolsSession
  readonly #scratchFolder: string
  readonly #objectId: Promise<string | undefined>
  #fileInputId: Promise<string | undefined> | null = null
  #last: Promise<void> = Promise.resolve()

  constructor(
    session: DevToolsSession,
    scratchFolder: string,
    objectId: Promise<string | undefined>,
  ) {
    this.#session = session
    this.#scratchFolder = scratchFolder
    this.#objectId = objectId
  }

  /** A frame that is gone hears nothing more. */
  send(text: string) {
    this.#last = this.#last
      .then(() => (text.length < LONG_TEXT ? this.#sendArgument(text) : this.#sendFile(text)))
      .catch(() => {})
  }

  /** From a long request that waits in the frame. */
  async takePiece(...place: [id: number, position: number, start: number]): Promise<string> {
    const { result } = await this.#session.send('Runtime.callFunctionOn', {
      objectId: await this.#objectId,
      functionDeclaration: 'function (...place) { return this.takePiece(...place) }',
      arguments: place.map((value) => ({ value })),
      returnByValue: true,
    })
    return String(result.value ?? '')
  }

  async #sendArgument(text: string) {
    const objectId = await this.#objectId
    // Nobody waits for the page here: the browser keeps the order.
    void this.#session.send('Runtime.callFunctionOn', {
      objectId,
      functionDeclaration: 'function (text) { this.take(text) }',
      arguments: [{ value: text }],
    })
  }

  async #sendFile(text: string) {
    const file = join(this.#scratchFolder, randomUUID())
    try {
      await writeFile(file, text, { mode: 0o600 })
    } catch {
      // A full disk must not leave the page without its answer.
      await rm(file, { force: true })
      return this.#sendArgument(text)
    }
    try {
      this.#fileInputId ??= this.#openFileInput()
      const objectId = await this.#fileInputId
      await this.#session.send('DOM.setFileInputFiles', { files: [file], objectId })
      await this.#session.send('Runtime.callFunctionOn', {
        objectId: await this.#objectId,
        functionDeclaration: 'function () { return this.takeFile() }',
        awaitPromise: true,
      })
    } finally {
      await rm(file, { force: true })
    }
  }

  async #openFileInput() {
    const { result } = await this.#session.send('Runtime.callFunctionOn', {
      objectId: await this.#objectId,
      functionDeclaration: 'function () { return this.openFileInput() }',
    })
    return result.objectId
  }
}
