import type { TemplatePasswordLock } from '../document/records'
import { fromBase64, toBase64 } from '../base64'
import { DEFAULT_SCRYPT_PARAMETERS, deriveScrypt, type ScryptParameters } from './scrypt'

const SALT_BYTES = 16

export async function createTemplatePasswordLock(
  password: string,
  parameters: ScryptParameters = DEFAULT_SCRYPT_PARAMETERS,
): Promise<TemplatePasswordLock> {
  if (password === '') throw new RangeError('模板密码不能为空')
  const salt = crypto.getRandomValues(new Uint8Array(SALT_BYTES))
  const hash = await deriveScrypt(password, salt, parameters)
  const { cost, blockSize, parallelization, keyLength } = parameters
  return {
    algorithm: 'scrypt',
    salt: toBase64(salt),
    hash: toBase64(hash),
    cost,
    blockSize,
    parallelization,
    keyLength,
  }
}

/** A record that no password can fit, from a damaged or hostile file, is a wrong password too. */
export async function verifyTemplatePassword(
  password: string,
  lock: TemplatePasswordLock,
): Promise<boolean> {
  if (lock.algorithm !== 'scrypt') return false
  try {
    const derived = await deriveScrypt(password, fromBase64(lock.salt), lock)
    return equalConstantTime(derived, fromBase64(lock.hash))
  } catch {
    return false
  }
}

/** Never stops early: the time taken must not tell where the keys differ. */
export function equalConstantTime(left: Uint8Array, right: Uint8Array): boolean {
  let difference = left.length ^ right.length
  for (let i = 0; i < Math.max(left.length, right.length); i++) {
    difference |= (left[i] ?? 0) ^ (right[i] ?? 0)
  }
  return difference === 0
}
