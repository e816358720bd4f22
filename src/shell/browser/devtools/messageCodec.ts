/**
 * The browser's binary form of messages (a part of CBOR). As JSON, a long text would be rewritten
 * character by character in the page's own process, and the page would stand still meanwhile.
 */

/** Every record and list stands in an envelope that tells its length. */
const ENVELOPE = [0xd8, 0x18, 0x5a]
export const HEADER_BYTES = ENVELOPE.length + 4

const RECORD = 0xbf
const LIST = 0x9f
const END = 0xff
const DOUBLE = 0xfb
const BINARY = 0xd6
const SIMPLE_VALUES = new Map<number, unknown>([
  [0xf4, false],
  [0xf5, true],
  [0xf6, null],
])

/** The upper three bits of a first byte; the lower five hold a length, or how many bytes hold it. */
const KIND = { integer: 0, negative: 1, text16: 2, text8: 3 }
const LENGTH_IN_4_BYTES = 26

/** The whole length of the message that begins here. */
export function messageLength(header: Buffer): number {
  return HEADER_BYTES + header.readUInt32BE(ENVELOPE.length)
}

export function encodeMessage(message: object): Buffer {
  return Buffer.concat(encode(message))
}

function encode(value: unknown): Buffer[] {
  if (typeof value === 'string') {
    const text = Buffer.from(value)
    return [firstBytes(KIND.text8, text.length), text]
  }
  if (typeof value === 'number') return [encodeNumber(value)]
  if (Array.isArray(value)) return wrap(LIST, value.flatMap(encode))
  if (typeof value === 'object' && value !== null) {
    const members = Object.entries(value).filter(([, member]) => member !== undefined)
    return wrap(
      RECORD,
      members.flatMap(([name, member]) => [...encode(name), ...encode(member)]),
    )
  }
  return [Buffer.from([value === null ? 0xf6 : value ? 0xf5 : 0xf4])]
}

function wrap(start: number, content: Buffer[]): Buffer[] {
  const length = content.reduce((sum, part) => sum + part.length, 2)
  const header = Buffer.from([...ENVELOPE, 0, 0, 0, 0, start])
  header.writeUInt32BE(length, ENVELOPE.length)
  return [header, ...content, Buffer.from([END])]
}

function encodeNumber(value: number): Buffer {
  if (Number.isInteger(value) && Math.abs(value) < 2 ** 31) {
    return value < 0 ? firstBytes(KIND.negative, -1 - value) : firstBytes(KIND.integer, value)
  }
  const bytes = Buffer.alloc(9, DOUBLE)
  bytes.writeDoubleBE(value, 1)
  return bytes
}

function firstBytes(kind: number, length: number): Buffer {
  const bytes = Buffer.alloc(5, (kind << 5) | LENGTH_IN_4_BYTES)
  bytes.writeUInt32BE(length, 1)
  return bytes
}

export function decodeMessage(bytes: Buffer): unknown {
  let at = 0

  function read(): unknown {
    const first = bytes.readUInt8(at)
    if (first === ENVELOPE[0]) at += HEADER_BYTES
    const start = bytes.readUInt8(at++)
    if (start === RECORD) return readRecord()
    if (start === LIST) return readList()
    if (start === DOUBLE) return bytes.readDoubleBE((at += 8) - 8)
    if (start === BINARY) return readBytes(bytes.readUInt8(at++))
    if (SIMPLE_VALUES.has(start)) return SIMPLE_VALUES.get(start)
    return readPlain(start)
  }

  function readRecord() {
    const record: Record<string, unknown> = {}
    while (bytes[at] !== END) record[String(read())] = read()
    at++
    return record
  }

  function readList() {
    const list: unknown[] = []
    while (bytes[at] !== END) list.push(read())
    at++
    return list
  }

  function readPlain(start: number) {
    const kind = start >> 5
    if (kind === KIND.text8) return readBytes(start).toString('utf8')
    if (kind === KIND.text16) return readBytes(start).toString('utf16le')
    const number = readLength(start)
    return kind === KIND.negative ? -1 - number : number
  }

  function readBytes(start: number) {
    const length = readLength(start)
    at += length
    return bytes.subarray(at - length, at)
  }

  function readLength(start: number): number {
    const info = start & 0x1f
    if (info < 24) return info
    const size = 2 ** (info - 24)
    at += size
    return size === 8 ? Number(bytes.readBigUInt64BE(at - 8)) : bytes.readUIntBE(at - size, size)
  }

  return read()
}
