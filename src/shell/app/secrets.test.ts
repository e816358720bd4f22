/*
 * Checks the key-file secrets on real scratch folders. Each open() starts without a key in memory,
 * so a second one for the same name has to read the file, as a new run would.
 */
import { readdirSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { beforeEach, expect, it } from 'vitest'
import { scratchFolder } from '@/testing/scratchFolder'
import { createKeyFileSecrets } from './secrets'

let folder: string
beforeEach(() => void (folder = scratchFolder()))

const open = (name: string) => createKeyFileSecrets(() => join(folder, name))

it('reads its secrets again in the next run', () => {
  const data = open('a').encrypt('令牌 🔑')
  expect(data.toString('latin1')).not.toContain(Buffer.from('令牌').toString('latin1'))
  expect(open('a').decrypt(data)).toBe('令牌 🔑')
  // Nobody else may read the key.
  const [key = ''] = readdirSync(join(folder, 'a'))
  // The mask covers the rights of group and others, which must all be unset.
  expect(statSync(join(folder, 'a', key)).mode & 0o077).toBe(0)
})

it('refuses what another user wrote and what was damaged', () => {
  const data = open('a').encrypt('令牌')
  expect(() => open('b').decrypt(data)).toThrow()
  // One flipped bit in the encrypted body is enough for the tag check to fail.
  data[data.length - 1]! ^= 1
  expect(() => open('a').decrypt(data)).toThrow()
  // Five bytes do not even fill the nonce, so no tag is left.
  expect(() => open('a').decrypt(Buffer.alloc(5))).toThrow()
})
