/*
 * Derives a key from a password by scrypt. PBKDF2 first stretches password and salt to one block
 * per lane, mixLane then mixes the lanes one after another in time slices, and PBKDF2 turns the
 * mixed blocks into a key of the wanted length. Parameters are checked before anything is
 * allocated or derived.
 */
import type { TemplatePasswordLock } from '../document/records'
import { runInSlices } from '../slices'
import { bytesToWords, mixLane, wordsToBytes } from './scryptMix'

/** As RFC 7914 names them: N, r, p and the length in bytes of the derived key. */
export type ScryptParameters = Readonly<
  Pick<TemplatePasswordLock, 'cost' | 'blockSize' | 'parallelization' | 'keyLength'>
>

export const DEFAULT_SCRYPT_PARAMETERS: ScryptParameters = Object.freeze({
  cost: 16384,
  blockSize: 8,
  parallelization: 1,
  keyLength: 32,
})

/**
 * Holds for one lane, as lanes are mixed in turn: the defaults take 128 × 16384 × 8 bytes, 16 MiB.
 */
const MAX_MEMORY_BYTES = 64 * 1024 * 1024
/** Locks come with files from anywhere: one may not keep the page busy for minutes. */
const MAX_WORK = 8 * workOf(DEFAULT_SCRYPT_PARAMETERS)

/** The page's crypto has no scrypt, only the PBKDF2 it begins and ends with. */
export async function deriveScrypt(
  password: string,
  salt: Uint8Array<ArrayBuffer>,
  parameters: ScryptParameters = DEFAULT_SCRYPT_PARAMETERS,
): Promise<Uint8Array<ArrayBuffer>> {
  assertParameters(parameters)
  const { cost, blockSize, parallelization, keyLength } = parameters
  const bytes = new TextEncoder().encode(password)
  const key = await crypto.subtle.importKey('raw', bytes, 'PBKDF2', false, ['deriveBits'])
  const laneBytes = 128 * blockSize

  const blocks = await stretch(key, salt, parallelization * laneBytes)
  for (let start = 0; start < blocks.length; start += laneBytes) {
    // These words are a copy that mixLane changes in place, so they must go back into the blocks
    // before the last stretch reads them.
    const lane = bytesToWords(blocks.subarray(start, start + laneBytes))
    await runInSlices(mixLane(lane, cost))
    blocks.set(wordsToBytes(lane), start)
  }
  return stretch(key, blocks, keyLength)
}

function assertParameters(parameters: ScryptParameters): void {
  const { cost, blockSize, parallelization, keyLength } = parameters
  // mixLane picks a stored block with the mask cost - 1, which reaches every block only for a
  // power of two.
  if (!isWholeFrom(2, cost) || !Number.isInteger(Math.log2(cost))) {
    throw new RangeError('scrypt cost 必须是至少为 2 的 2 次幂')
  }
  const isKeyLengthValid = isWholeFrom(16, keyLength) && keyLength <= 64
  if (!isWholeFrom(1, blockSize) || !isWholeFrom(1, parallelization) || !isKeyLengthValid) {
    throw new RangeError('scrypt 参数无效')
  }
  if (128 * cost * blockSize > MAX_MEMORY_BYTES) throw new RangeError('scrypt 工作区过大')
  if (workOf(parameters) > MAX_WORK) throw new RangeError('scrypt 计算量过大')
}

/**
 * The defaults give 16384 × 8 × 1 = 131,072, which puts the limit at 1,048,576.
 */
function workOf({ cost, blockSize, parallelization }: ScryptParameters): number {
  return cost * blockSize * parallelization
}

function isWholeFrom(least: number, value: number): boolean {
  return Number.isInteger(value) && value >= least
}

async function stretch(
  key: CryptoKey,
  salt: Uint8Array<ArrayBuffer>,
  byteLength: number,
): Promise<Uint8Array<ArrayBuffer>> {
  // One iteration is enough here, since the cost lies in the mixing.
  const algorithm = { name: 'PBKDF2', hash: 'SHA-256', salt, iterations: 1 }
  return new Uint8Array(await crypto.subtle.deriveBits(algorithm, key, byteLength * 8))
}
