/*
 * Cuts a stream of bytes into whole messages and hands each one, decoded, to the receiver in order
 * of arrival.
 */
import type { Readable } from 'node:stream'
import { decodeMessage, HEADER_BYTES, messageLength } from './messageCodec'

/** Puts together what arrives in pieces: a long message takes thousands of them. */
export function readMessages(pipe: Readable, receive: (message: unknown) => void): void {
  let pieces: Buffer[] = []
  let size = 0
  // Holds a header's size first, then the whole message's, so that pieces are not joined anew at
  // every arrival.
  let wanted = HEADER_BYTES

  pipe.on('data', (piece: Buffer) => {
    pieces.push(piece)
    size += piece.length
    while (size >= wanted) {
      const bytes = Buffer.concat(pieces)
      const length = messageLength(bytes)
      if (size >= length) receive(decodeMessage(bytes.subarray(0, length)))
      const rest = size >= length ? bytes.subarray(length) : bytes
      wanted = size >= length ? HEADER_BYTES : length
      pieces = [rest]
      size = rest.length
    }
  })
}
