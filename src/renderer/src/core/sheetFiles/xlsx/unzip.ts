import { unzipSync } from 'fflate'
import { tableTooLargeError } from '@/utils/errorMessages'

export interface ArchivePart {
  readonly path: string
  readonly content: Uint8Array
}

/** More than the largest file that may be imported unpacks to, unless it was made to. */
const MAX_UNPACKED_MB = 400
/** Four or more make a cell, which takes many times its text in memory. */
const MAX_TAGS = 30_000_000
const TAG_START = 0x3c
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
        throw tableTooLargeError()
      }
      return true
    },
  })
  assertTagsBounded(Object.values(parts))
  return Object.entries(parts).map(([path, content]) => ({ path, content }))
}

function assertTagsBounded(contents: readonly Uint8Array[]): void {
  let tags = 0
  for (const content of contents) {
    for (let at = content.indexOf(TAG_START); at >= 0; at = content.indexOf(TAG_START, at + 1)) {
      tags += 1
    }
  }
  if (tags > MAX_TAGS) throw tableTooLargeError()
}
