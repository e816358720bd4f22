export interface Base64 {
  encode: (bytes: Uint8Array) => string
  decode: (text: string) => Uint8Array
}

const ABSENT = '\0absent'
const BYTES = '\0bytes'

/**
 * Values between a page and the main process: JSON that also carries bytes, and tells an absent
 * argument from null. Nearly all values need neither and take JSON's own fast road.
 */
export function createWire(base64: Base64) {
  function mark(value: unknown): unknown {
    if (value === undefined) return { [ABSENT]: true }
    if (value instanceof Uint8Array) return { [BYTES]: base64.encode(value) }
    if (Array.isArray(value)) return value.map(mark)
    if (typeof value !== 'object' || value === null) return value
    const members = Object.entries(value).filter(([, member]) => member !== undefined)
    return Object.fromEntries(members.map(([name, member]) => [name, mark(member)]))
  }

  function unmark(value: unknown): unknown {
    if (typeof value !== 'object' || value === null) return value
    if (Array.isArray(value)) return value.map(unmark)
    if (ABSENT in value) return undefined
    if (BYTES in value) return base64.decode(String(value[BYTES]))
    return Object.fromEntries(Object.entries(value).map(([name, member]) => [name, unmark(member)]))
  }

  return {
    pack: (value: unknown) =>
      isPlain(value) ? `=${JSON.stringify(value)}` : `*${JSON.stringify(mark(value))}`,
    unpack(text: string): unknown {
      const value: unknown = JSON.parse(text.slice(1))
      return text.startsWith('*') ? unmark(value) : value
    },
  }
}

/** JSON drops absent members, which is right, but turns absent entries of a list into null. */
function isPlain(value: unknown): boolean {
  if (typeof value !== 'object' || value === null) return value !== undefined
  if (Array.isArray(value)) return value.every(isPlain)
  if (value instanceof Uint8Array) return false
  return Object.values(value).every((member) => member === undefined || isPlain(member))
}
