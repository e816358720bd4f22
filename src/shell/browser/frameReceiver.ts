import { randomUUID } from 'node:crypto'
import { rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { DevToolsSession } from './devtools/devToolsClient'
import { TEXT_FILE_ENCODING } from './longTexts'

/** From here on a file is the faster way into a page. */
const LONG_MESSAGE = 100_000
const PIECE_CHARACTERS = 250_000

/** The way back into one frame of a page, which only we hold. Messages arrive in their order. */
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

  /** One message, with the long texts that it leaves out. A frame that is gone hears nothing more. */
  send(texts: readonly string[]) {
    const isLong = texts.some(({ length }) => length >= LONG_MESSAGE)
    this.#last = this.#last
      .then(() => (isLong ? this.#sendFiles(texts) : this.#sendArguments(texts)))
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

  async #sendArguments(texts: readonly string[]) {
    const objectId = await this.#objectId
    // Nobody waits for the page here: the browser keeps the order.
    void this.#session.send('Runtime.callFunctionOn', {
      objectId,
      functionDeclaration: 'function (...texts) { this.take(texts) }',
      arguments: texts.map((value) => ({ value })),
    })
  }

  async #sendFiles(texts: readonly string[]) {
    const files = texts.map(() => join(this.#scratchFolder, randomUUID()))
    try {
      if (!(await areWritten(files, texts))) return await this.#sendArguments(texts)
      this.#fileInputId ??= this.#openFileInput()
      const objectId = await this.#fileInputId
      await this.#session.send('DOM.setFileInputFiles', { files, objectId })
      await this.#session.send('Runtime.callFunctionOn', {
        objectId: await this.#objectId,
        functionDeclaration: 'function () { return this.takeFiles() }',
        awaitPromise: true,
      })
    } finally {
      await Promise.all(files.map((file) => rm(file, { force: true })))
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

/** A full disk must not leave the page without its answer. */
async function areWritten(files: readonly string[], texts: readonly string[]): Promise<boolean> {
  const options = { encoding: TEXT_FILE_ENCODING, mode: 0o600 } as const
  const writing = files.map((file, index) => writeFile(file, piecesOf(texts[index] ?? ''), options))
  const results = await Promise.allSettled(writing)
  return results.every(({ status }) => status === 'fulfilled')
}

/** One piece after another uses the same memory; fresh memory would cost more than the copying. */
function* piecesOf(text: string) {
  for (let start = 0; start < text.length; start += PIECE_CHARACTERS) {
    yield text.slice(start, start + PIECE_CHARACTERS)
  }
}
