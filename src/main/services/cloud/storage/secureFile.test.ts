/*
 * Tests the encrypted one-value file against a real folder and a key file codec: what lands on
 * disk, what unreadable content means, and which value wins when disk and memory differ.
 */
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, it } from 'vitest'
import { createKeyFileSecrets } from '@shell/app/secrets'
import { scratchFolder } from '@/testing/scratchFolder'
import { SecureFile } from './secureFile'

/**
 * Each `open()` makes an object that remembers nothing yet, so its first read must go to the disk.
 * The validator takes strings only.
 */
function desk({ isAvailable = true } = {}) {
  const folder = scratchFolder()
  const path = join(folder, 'value.bin')
  const codec = { ...createKeyFileSecrets(() => folder), isAvailable: () => isAvailable }
  const warnings: string[] = []
  const open = (at = path) =>
    new SecureFile(at, codec, (value) => (typeof value === 'string' ? value : null), {
      warn: (message) => void warnings.push(message),
    })
  return { path, codec, warnings, open }
}

it('keeps a value unreadable on disk until it is removed', async () => {
  const { path, warnings, open } = desk()
  expect(await open().read()).toBeNull()
  await open().write('a token')
  expect(readFileSync(path).includes('a token')).toBe(false)
  expect(await open().read()).toBe('a token')
  await open().remove()
  expect([existsSync(path), warnings]).toEqual([false, []])
})

it('takes a damaged or a refused file for none, and leaves it', async () => {
  const { path, codec, warnings, open } = desk()
  // The first cannot be decrypted. The second decrypts to the JSON number 5, which the validator
  // refuses; hence two different warnings.
  for (const bytes of [Buffer.from('damaged'), codec.encrypt('5')]) {
    writeFileSync(path, bytes)
    expect(await open().read()).toBeNull()
    expect(readFileSync(path)).toEqual(bytes)
  }
  expect(warnings).toEqual(['加密文件读取失败，按不存在处理', '加密文件内容无效，按不存在处理'])
})

it('works in memory where nothing can be encrypted, and says so once', async () => {
  const { path, warnings, open } = desk({ isAvailable: false })
  const file = open()
  expect(await file.read()).toBeNull()
  await file.write('a token')
  expect([await file.read(), existsSync(path), warnings.length]).toEqual(['a token', false, 1])
})

it('answers the latest value, whatever a slower read or a failed write meets on disk', async () => {
  const { path, open } = desk()
  await open().write('old')
  const file = open()
  // The read starts first, but the write sets the remembered value before the disk answers, so
  // 'old' must not replace it.
  await Promise.all([file.read(), file.write('new')])
  expect(await file.read()).toBe('new')

  // `path` is a file by now, so no folder can be made there and the write fails after its value
  // was remembered.
  const blocked = open(join(path, 'below-a-file'))
  await expect(blocked.write('kept')).rejects.toThrow()
  expect(await blocked.read()).toBe('kept')
})
