export interface ArchivePart {
  readonly path: string
  readonly content: Uint8Array
}

const END_SIGNATURE = 0x06054b50
const END_BYTES = 22
const ENTRY_BYTES = 46
const LOCAL_HEADER_BYTES = 30
/** Stands where a size or a place takes more than four bytes. */
const ELSEWHERE = 0xffffffff
const ENCRYPTED = 1
const STORED = 0
const DEFLATED = 8

/**
 * The browser unpacks a workbook many times faster than its reader does. Null for an archive of a
 * kind that is left to the reader. Throws when the end is missing.
 */
export async function unzip(bytes: Uint8Array): Promise<ArchivePart[] | null> {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength)
  const end = endRecordOf(view)
  const count = view.getUint16(end + 10, true)
  const parts: Promise<ArchivePart>[] = []
  let at = view.getUint32(end + 16, true)
  for (let index = 0; index < count; index++) {
    const nameLength = view.getUint16(at + 28, true)
    const path = new TextDecoder().decode(bytes.subarray(at + ENTRY_BYTES).subarray(0, nameLength))
    const packed = packedContent(view, at)
    if (!packed) return null
    parts.push(unpack(packed).then((content) => ({ path, content })))
    at += ENTRY_BYTES + nameLength + view.getUint16(at + 30, true) + view.getUint16(at + 32, true)
  }
  return Promise.all(parts)
}

function endRecordOf(view: DataView): number {
  for (let at = view.byteLength - END_BYTES; at >= 0; at--) {
    if (view.getUint32(at, true) === END_SIGNATURE) return at
  }
  throw new Error('The end of the workbook is missing.')
}

interface Packed {
  readonly bytes: Uint8Array<ArrayBuffer>
  readonly isDeflated: boolean
}

function packedContent(view: DataView, entry: number): Packed | null {
  const isEncrypted = (view.getUint16(entry + 8, true) & ENCRYPTED) !== 0
  const method = view.getUint16(entry + 10, true)
  const size = view.getUint32(entry + 20, true)
  const header = view.getUint32(entry + 42, true)
  if (isEncrypted || (method !== STORED && method !== DEFLATED)) return null
  if (size === ELSEWHERE || header === ELSEWHERE) return null
  const namesLength = view.getUint16(header + 26, true) + view.getUint16(header + 28, true)
  const start = view.byteOffset + header + LOCAL_HEADER_BYTES + namesLength
  const bytes = new Uint8Array(view.buffer.slice(start, start + size) as ArrayBuffer)
  return { bytes, isDeflated: method === DEFLATED }
}

async function unpack({ bytes, isDeflated }: Packed): Promise<Uint8Array> {
  if (!isDeflated) return bytes
  const unpacked = new Blob([bytes]).stream().pipeThrough(new DecompressionStream('deflate-raw'))
  return new Uint8Array(await new Response(unpacked).arrayBuffer())
}
