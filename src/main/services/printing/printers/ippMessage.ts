/** One object of an answer: its attributes' values by name. */
export type IppAttributes = Map<string, (string | number)[]>

const VERSION = [1, 1]
const REQUEST_ID = [0, 0, 0, 1]
const OPERATION_ATTRIBUTES = 0x01
const END_OF_ATTRIBUTES = 0x03
const PRINTER_ATTRIBUTES = 0x04
/** Smaller tags begin a group, the others a value. */
const FIRST_VALUE_TAG = 0x10
const INTEGER = 0x21
const ENUM = 0x23
const KEYWORD = 0x44
const CHARSET = 0x47
const LANGUAGE = 0x48
const FIRST_GROUP = 8

/** Asks for the named attributes of whatever the operation finds. */
export function ippRequest(operation: number, attributes: readonly string[]): Buffer {
  return Buffer.concat([
    Buffer.from([...VERSION, operation >> 8, operation & 0xff, ...REQUEST_ID]),
    Buffer.from([OPERATION_ATTRIBUTES]),
    attribute(CHARSET, 'attributes-charset', 'utf-8'),
    attribute(LANGUAGE, 'attributes-natural-language', 'en'),
    // Values after the first have no name.
    ...attributes.map((name, i) => attribute(KEYWORD, i ? '' : 'requested-attributes', name)),
    Buffer.from([END_OF_ATTRIBUTES]),
  ])
}

function attribute(tag: number, name: string, value: string): Buffer {
  return Buffer.concat([Buffer.from([tag]), sized(name), sized(value)])
}

function sized(text: string): Buffer {
  const bytes = Buffer.from(text)
  return Buffer.concat([Buffer.from([bytes.length >> 8, bytes.length & 0xff]), bytes])
}

/** The printers of an answer. A broken message throws. */
export function ippPrinters(message: Buffer): IppAttributes[] {
  const printers: IppAttributes[] = []
  let offset = FIRST_GROUP
  let values: (string | number)[] = []

  function read(): Buffer {
    const start = offset + 2
    offset = start + message.readUInt16BE(offset)
    return message.subarray(start, offset)
  }

  for (;;) {
    const tag = message.readUInt8(offset++)
    if (tag === END_OF_ATTRIBUTES) return printers
    if (tag === PRINTER_ATTRIBUTES) printers.push(new Map())
    if (tag < FIRST_VALUE_TAG) continue
    const name = read().toString()
    const value = read()
    if (name !== '') printers.at(-1)?.set(name, (values = []))
    values.push(tag === INTEGER || tag === ENUM ? value.readInt32BE() : value.toString())
  }
}
