import { putTextsBack, TEXT_FILE_ENCODING, type ShortMessage } from '../longTexts'
import { INNER_FRAME, TOP_FRAME, type PageMessage, type ShellMessage } from '../pageMessages'
import { createWire } from '../wireValues'
import { createOutbox } from './outbox'

/** A function takes only so many arguments at once. */
const CHUNK_BYTES = 0x8000

const wire = createWire({
  encode(bytes) {
    let characters = ''
    for (let start = 0; start < bytes.length; start += CHUNK_BYTES) {
      characters += String.fromCharCode(...bytes.subarray(start, start + CHUNK_BYTES))
    }
    return btoa(characters)
  },
  decode(text) {
    const characters = atob(text)
    const bytes = new Uint8Array(characters.length)
    for (let index = 0; index < bytes.length; index++) bytes[index] = characters.charCodeAt(index)
    return bytes
  },
})

/** Takes the browser's global out of the page's reach, and offers the shell a way back. */
export function openLine(name: string, receive: (message: ShellMessage) => void) {
  const globals = window as unknown as Record<string, (text: string) => void>
  const send = globals[name]
  delete globals[name]
  // Outside of the packed text: no script of an inner frame can make it speak for the page.
  const frame = window === window.top ? TOP_FRAME : INNER_FRAME

  const outbox = createOutbox(wire.pack)
  const take = ([packed = '', ...texts]: string[]) =>
    receive(putTextsBack(wire.unpack(packed) as ShortMessage, texts))
  const wayBack = {
    take,
    takePiece: outbox.takePiece,
    /** Long texts come as a file: the browser reads one many times faster than an argument. */
    fileInput: null as HTMLInputElement | null,
    openFileInput() {
      this.fileInput = document.createElement('input')
      this.fileInput.type = 'file'
      this.fileInput.multiple = true
      return this.fileInput
    },
    async takeFiles() {
      take(await Promise.all(Array.from(this.fileInput?.files ?? [], readText)))
    },
  }
  // The shell reads it once, right after the first message; then it is gone as well.
  Object.defineProperty(globals, name, {
    configurable: true,
    get() {
      delete globals[name]
      return wayBack
    },
  })
  return { post: (message: PageMessage) => send?.(frame + outbox.pack(message)) }
}

/** As it was written: a file's own way to read itself drops a mark at its beginning. */
async function readText(file: File): Promise<string> {
  return new TextDecoder(TEXT_FILE_ENCODING, { ignoreBOM: true }).decode(await file.arrayBuffer())
}
