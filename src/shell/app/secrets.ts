/*
 * Encrypts short texts and decrypts them again, through the data protection of Windows or,
 * elsewhere, with AES-256-GCM and a key file in the data folder. That key is read or made at its
 * first use and then kept in memory. With a test harness, a wrapper around the chosen backend lets
 * messages from the test imitate failures.
 */
import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto'
import { mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { isRecord } from '@/core/document/jsonRecord'
import type { ShellSecrets } from '../desktopShell'
import type { ProgramFacts } from './hosts'
import { openTestHarness } from './testHarness'
import { callDataProtection } from './windowsSecrets'

const KEY_BYTES = 32
const NONCE_BYTES = 12
const TAG_BYTES = 16

export function createSecrets(
  facts: Pick<ProgramFacts, 'isPackaged'>,
  dataFolder: () => string,
): ShellSecrets {
  const secrets = process.platform === 'win32' ? windowsSecrets : createKeyFileSecrets(dataFolder)
  const harness = openTestHarness(facts)
  if (!harness) return secrets

  let fault: unknown = null
  harness.listen((message) => {
    // Messages without the field leave the fault as it was, and null clears it. 'unavailable'
    // affects isAvailable and decrypt; other values stop decrypt alone.
    if (isRecord(message) && 'secretsFault' in message) fault = message.secretsFault
  })
  return {
    isAvailable: () => fault !== 'unavailable' && secrets.isAvailable(),
    encrypt: (text) => secrets.encrypt(text),
    decrypt(data) {
      if (fault !== null) throw new Error('The test lets no secret be read')
      return secrets.decrypt(data)
    },
  }
}

const windowsSecrets: ShellSecrets = {
  isAvailable: () => true,
  encrypt: (text) => callDataProtection('CryptProtectData', Buffer.from(text, 'utf8')),
  decrypt: (data) => callDataProtection('CryptUnprotectData', data).toString('utf8'),
}

/** The key is a file that only this user can read; it never leaves this computer. */
export function createKeyFileSecrets(dataFolder: () => string): ShellSecrets {
  let key: Buffer | null = null
  // A failed attempt leaves null here, so the next call tries again.
  const getKey = () => (key ??= readOrMakeKey(dataFolder()))

  return {
    isAvailable() {
      try {
        return getKey().length === KEY_BYTES
      } catch {
        return false
      }
    },
    encrypt(text) {
      // GCM loses its protection when a nonce repeats under one key, so each text gets a fresh
      // one.
      const nonce = randomBytes(NONCE_BYTES)
      const cipher = createCipheriv('aes-256-gcm', getKey(), nonce)
      const body = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()])
      // 12 bytes of nonce, 16 of tag, then the body: 'abc' gives 31 bytes, and decrypt finds its
      // body at byte 28. The tag can be read only after final().
      return Buffer.concat([nonce, cipher.getAuthTag(), body])
    },
    decrypt(data) {
      const decipher = createDecipheriv('aes-256-gcm', getKey(), data.subarray(0, NONCE_BYTES), {
        authTagLength: TAG_BYTES,
      })
      decipher.setAuthTag(data.subarray(NONCE_BYTES, NONCE_BYTES + TAG_BYTES))
      const body = data.subarray(NONCE_BYTES + TAG_BYTES)
      // final() throws when the tag does not fit the key, nonce and body, so altered data yields
      // no text.
      return decipher.update(body, undefined, 'utf8') + decipher.final('utf8')
    },
  }
}

function readOrMakeKey(folder: string): Buffer {
  const path = join(folder, 'secrets.key')
  try {
    return readFileSync(path)
  } catch (error) {
    // Any other failure may pass; a new key would make every secret unreadable for good.
    if (!(error instanceof Error && 'code' in error && error.code === 'ENOENT')) throw error
  }
  mkdirSync(folder, { recursive: true, mode: 0o700 })
  const draft = `${path}.${process.pid}`
  const key = randomBytes(KEY_BYTES)
  // The key appears whole or not at all, also when the power fails.
  writeFileSync(draft, key, { mode: 0o600, flush: true })
  renameSync(draft, path)
  return key
}
