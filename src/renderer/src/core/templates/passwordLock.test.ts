/*
 * Tests the password lock from the key derivation up: known scrypt results, a derivation that
 * gives way to other work, locks that open or refuse, and the byte comparison beneath them. Locks
 * are made with tiny parameters, while the timer test needs the slow defaults.
 */
import { describe, expect, it } from 'vitest'
import type { TemplatePasswordLock } from '../document/records'
import {
  createTemplatePasswordLock,
  equalConstantTime,
  verifyTemplatePassword,
} from './passwordLock'
import { deriveScrypt } from './scrypt'

/**
 * Work of 16 × 1 × 2 = 32 and 2 KiB of memory, far below the limits of deriveScrypt.
 */
const QUICK = { cost: 16, blockSize: 1, parallelization: 2, keyLength: 16 }

describe('the derived key', () => {
  it.each([
    {
      password: 'password',
      salt: 'NaCl',
      parameters: { cost: 1024, blockSize: 8, parallelization: 16, keyLength: 64 },
      key:
        'fdbabe1c9d3472007856e7190d01e9fe7c6ad7cbc8237830e77376634b373162' +
        '2eaf30d92e22a3886ff109279d9830dac727afb94a83ee6d8360cbdfa2cc0640',
    },
    {
      password: 'pleaseletmein',
      salt: 'SodiumChloride',
      parameters: { cost: 16384, blockSize: 8, parallelization: 1, keyLength: 64 },
      key:
        '7023bdcb3afd7348461c06cd81fd38ebfda8fbba904f8e3ea9b543f6545da1f2' +
        'd5432955613f0fcf62d49705242a9af9e61e85dc0d651e40dfcf017b45575887',
    },
  ])('is that of RFC 7914 for $password', async ({ password, salt, parameters, key }) => {
    const derived = await deriveScrypt(password, new TextEncoder().encode(salt), parameters)
    expect(Buffer.from(derived).toString('hex')).toBe(key)
  })

  it('leaves the page free while it is made', async () => {
    let turns = 0
    // The timer fires only when the derivation hands back the event loop, so the count shows that
    // the mixing is split up.
    const timer = setInterval(() => turns++)
    await deriveScrypt('密码', new Uint8Array(16))
    clearInterval(timer)
    expect(turns).toBeGreaterThan(2)
  })
})

describe('a lock', () => {
  it('opens with its own password only, and never looks like another lock', async () => {
    const lock = await createTemplatePasswordLock('秘密', QUICK)
    const other = await createTemplatePasswordLock('秘密', QUICK)

    expect(await verifyTemplatePassword('秘密', lock)).toBe(true)
    expect(await verifyTemplatePassword('秘蜜', lock)).toBe(false)
    // The password is the same, so the random salt alone makes the hashes differ.
    expect(lock.salt).not.toBe(other.salt)
    expect(lock.hash).not.toBe(other.hash)
  })

  // Each change spoils one valid lock. The algorithm is refused before any derivation, the numbers
  // by the parameter check, and the salt by atob, whose error verifyTemplatePassword turns into
  // false.
  it.each<{ name: string; change: Partial<Record<keyof TemplatePasswordLock, unknown>> }>([
    { name: 'another algorithm', change: { algorithm: 'bcrypt' } },
    { name: 'a cost that is no power of two', change: { cost: 3 } },
    { name: 'a key that is too long', change: { keyLength: 65 } },
    { name: '128 MiB of memory', change: { cost: 131072, blockSize: 8 } },
    { name: 'hours of work', change: { parallelization: 1_000_000 } },
    { name: 'a damaged salt', change: { salt: '%' } },
  ])('with $name opens with no password and fails at once', async ({ change }) => {
    const lock = await createTemplatePasswordLock('秘密', QUICK)
    expect(await verifyTemplatePassword('秘密', Object.assign(lock, change))).toBe(false)
  })

  it('is not made without a password', async () => {
    await expect(createTemplatePasswordLock('')).rejects.toThrow('模板密码不能为空')
  })
})

// A missing byte is compared as 0, so in the last case only the lengths, 2 and 3, tell the keys
// apart.
it.each([
  { left: [], right: [], equal: true },
  { left: [1, 2], right: [1, 2], equal: true },
  { left: [1, 2], right: [1, 3], equal: false },
  { left: [1, 2], right: [1, 2, 0], equal: false },
])('compares keys $left and $right as equal: $equal', ({ left, right, equal }) => {
  expect(equalConstantTime(Uint8Array.from(left), Uint8Array.from(right))).toBe(equal)
})
