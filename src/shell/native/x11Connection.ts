/*
 * Speaks to the X server through libxcb and returns a small set of calls that read and write
 * window properties, list child windows and send messages to the window manager. Requests that
 * need an answer go through one helper, which waits, copies the reply and frees it. The writing
 * ones are only queued by the library, so their methods flush at the end. They share one
 * connection and one cache of atoms.
 */
import { nativeLibrary } from './nativeLibrary'

/** Every answer begins with this many bytes, and says how many words follow. */
const HEAD_BYTES = 32
const LONGEST_PROPERTY_WORDS = 4096
const CLIENT_MESSAGE = 33
const TO_WINDOW_MANAGER = (1 << 19) | (1 << 20)

export type X11Connection = NonNullable<ReturnType<typeof connectToX11>>

/** Through XCB: Xlib would end the process when a window that we ask about has just closed. */
export function connectToX11() {
  const { koffi, library } = nativeLibrary('libxcb.so.1')
  const free = nativeLibrary('libc.so.6').library.func('void free(void *memory)')
  const connection = library.func('void *xcb_connect(str display, void *screen)')(null, null)
  const bind = (name: string, result: string, ...parameters: string[]) => {
    const call = library.func(`xcb_${name}`, result, ['void *', ...parameters])
    return (...values: unknown[]) => call(connection, ...values)
  }
  // xcb_connect returns an object even when it fails, so the failure has to be asked for.
  if (bind('connection_has_error', 'int')() !== 0) return null

  const read = (memory: unknown, length: number) =>
    Buffer.from(koffi.decode(memory, 'uint8_t', length))

  /** The answer's bytes; null when the server refused. */
  function question(name: string, ...parameters: string[]) {
    const ask = bind(name, 'uint32_t', ...parameters)
    const wait = bind(`${name}_reply`, 'void *', 'uint32_t', 'void *')
    return (...values: unknown[]): Buffer | null => {
      const answer = wait(ask(...values), null)
      if (!answer) return null
      // The word count stands at byte 4: with 3 words the reply is 32 + 12 = 44 bytes long. The
      // copy must be made before the memory is freed.
      const bytes = read(answer, HEAD_BYTES + 4 * read(answer, HEAD_BYTES).readUInt32LE(4))
      free(answer)
      return bytes
    }
  }

  const word = 'uint32_t'
  const internAtom = question('intern_atom', 'uint8_t', 'uint16_t', 'str')
  const getProperty = question('get_property', 'uint8_t', word, word, word, word, word)
  const getGeometry = question('get_geometry', word)
  const queryTree = question('query_tree', word)
  const change = bind(
    'change_property',
    word,
    'uint8_t',
    word,
    word,
    word,
    'uint8_t',
    word,
    'void *',
  )
  const sendEvent = bind('send_event', word, 'uint8_t', word, word, 'void *')
  const flush = bind('flush', 'int')

  const screens = koffi.struct({ first: 'void *', left: 'int', index: 'int' })
  const screensOf = library.func('xcb_setup_roots_iterator', screens, ['void *'])
  // A screen's record begins with the number of its root window.
  const root = read(screensOf(bind('get_setup', 'void *')()).first, 4).readUInt32LE()

  const atoms = new Map<string, number>()
  function atom(name: string): number {
    const known = atoms.get(name) ?? internAtom(0, name.length, name)?.readUInt32LE(8) ?? 0
    atoms.set(name, known)
    return known
  }

  function property(window: number, name: string): Buffer {
    const answer = getProperty(0, window, atom(name), 0, 0, LONGEST_PROPERTY_WORDS)
    if (!answer) return Buffer.alloc(0)
    // Count of values times bits per value: 3 values of 32 bits are 12 bytes. A property that is
    // not set has 0 for both, which gives an empty buffer.
    const length = (answer.readUInt32LE(16) * answer.readUInt8(1)) / 8
    return answer.subarray(HEAD_BYTES, HEAD_BYTES + length)
  }

  return {
    root,
    atom,
    text: (window: number, name: string) => property(window, name).toString('utf8'),
    numbers: (window: number, name: string) => wordsOf(property(window, name)),
    children: (window: number) => wordsOf(queryTree(window)?.subarray(HEAD_BYTES)),
    size(window: number) {
      const answer = getGeometry(window)
      return { width: answer?.readUInt16LE(16) ?? 0, height: answer?.readUInt16LE(18) ?? 0 }
    },
    setNumbers(window: number, name: string, type: string, values: number[]) {
      change(0, window, atom(name), atom(type), 32, values.length, Uint32Array.from(values))
      flush()
    },
    setText(window: number, name: string, text: string) {
      const bytes = Buffer.from(text)
      change(0, window, atom(name), atom('UTF8_STRING'), 8, bytes.length, bytes)
      flush()
    },
    tellWindowManager(window: number, name: string, values: number[]) {
      const event = new Uint32Array(HEAD_BYTES / 4)
      // The first word holds the type in its low byte and the format, 32 bits a value, in the
      // next: 33 + 8192 = 8225. Eight words leave room for five values; more would throw.
      event.set([CLIENT_MESSAGE | (32 << 8), window, atom(name), ...values])
      sendEvent(0, root, TO_WINDOW_MANAGER, event)
      flush()
    },
  }
}

/**
 * A refused question arrives as undefined and gives no numbers. Bytes short of a whole word are
 * dropped, so 10 bytes give 2 numbers.
 */
function wordsOf(bytes: Buffer = Buffer.alloc(0)): number[] {
  return Array.from({ length: bytes.length >> 2 }, (_, index) => bytes.readUInt32LE(4 * index))
}
