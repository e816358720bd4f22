/*
 * Holds contents in memory under random tokens: `sign` stores one and returns its address, and
 * `read` gives it back as bytes until the time is up.
 */
import { randomUUID } from 'node:crypto'
import { isoTime } from '@main/services/cloud/http/timing'
import { refuse } from './routeHandlers'

const ADDRESS_LIFE_MS = 5 * 60_000

/** Files that whoever holds their address may fetch, for a while. */
export class SignedFiles {
  readonly #files = new Map<string, { content: string | Buffer; expiresAt: number }>()

  /**
   * Signing the same content again makes a separate entry with its own token and lifetime.
   */
  sign(content: string | Buffer, service: URL): { url: string; expiresAt: string } {
    const token = randomUUID()
    const expiresAt = Date.now() + ADDRESS_LIFE_MS
    this.#files.set(token, { content, expiresAt })
    return { url: `${service.origin}/v1/files/${token}`, expiresAt: isoTime(expiresAt) }
  }

  read(token: string): Buffer {
    const file = this.#files.get(token)
    // An unknown token and an expired one get the same refusal.
    return file && Date.now() < file.expiresAt ? Buffer.from(file.content) : refuse('FORBIDDEN')
  }
}
