import { unzipSync } from 'fflate'

export interface ArchivePart {
  readonly path: string
  readonly content: Uint8Array
}

/** More than the largest file that may be imported unpacks to, unless it was made to. */
const MAX_UNPACKED_MB = 400
/** Pictures and files within the file: they hold no cells. */
const UNREAD_PARTS = /\/(?:media|embeddings)\/|\.zip$/i

/** Throws for an archive that is damaged or too large. No part grows beyond the size it claims. */
export function unzip(bytes: Uint8Array): ArchivePart[] {
  let unpackedBytes = 0
  const parts = unzipSync(bytes, {
    filter({ name, size, originalSize }) {
      if (UNREAD_PARTS.test(name)) return false
      unpackedBytes += Math.max(size, originalSize)
      if (unpackedBytes > MAX_UNPACKED_MB * 1024 * 1024) {
        throw new RangeError(`The workbook unpacks to more than ${MAX_UNPACKED_MB} MB.`)
      }
      return true
    },
  })
  return Object.entries(parts).map(([path, content]) => ({ path, content }))
}
