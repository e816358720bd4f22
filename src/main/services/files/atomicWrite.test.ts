/*
 * Exercises the atomic writers on real files in a scratch folder made anew for each test. Most
 * cases put an old file in place, write over it and then look at the content, the mode or the
 * names that are left.
 */
import { chmod, readdir, readFile, stat, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { beforeEach, expect, it } from 'vitest'
import { scratchFolder } from '@/testing/scratchFolder'
import { writeFileAtomically, writeFileAtomicallySync } from './atomicWrite'

let folder: string
beforeEach(() => void (folder = scratchFolder()))

it('the check runs beside the complete new content, and can keep the old', async () => {
  const path = join(folder, '队列.json')
  await writeFile(path, '旧')
  // Reads the whole folder, hidden names included, so a temporary file left behind would show up
  // as one more entry.
  const contents = async () =>
    Promise.all((await readdir(folder)).map((name) => readFile(join(folder, name), 'utf8')))

  const refused = writeFileAtomically(path, '新', async () => {
    // Both files exist while the check runs. Sorted, because readdir promises no order.
    expect((await contents()).toSorted()).toEqual(['新', '旧'])
    return false
  })
  await expect(refused).rejects.toThrow('文件已变化，无法替换')
  expect(await contents()).toEqual(['旧'])

  await writeFileAtomically(path, '新', async () => true)
  expect(await contents()).toEqual(['新'])
})

it('a name may be as long as the disk allows', async () => {
  // 83 characters of three bytes and a five-byte ending make 254 bytes, just under the common
  // limit of 255. Appending the 41 characters of the temporary ending to the full name would go
  // beyond it.
  const path = join(folder, `${'很'.repeat(83)}.bvkp`)
  await writeFileAtomically(path, '新')
  expect(await readFile(path, 'utf8')).toBe('新')
})

// A usual mask of 022 would turn 0o666 into 0o644 at creation, so that case needs the chmod that
// follows the write.
it.skipIf(process.platform === 'win32').each([
  { mode: 0o600, write: writeFileAtomically },
  { mode: 0o666, write: writeFileAtomically },
  { mode: 0o600, write: writeFileAtomicallySync },
])('a replaced file keeps its mode $mode', async ({ mode, write }) => {
  const path = join(folder, '工程.bvkp')
  await writeFile(path, '旧')
  await chmod(path, mode)
  await write(path, '新')
  expect((await stat(path)).mode & 0o777).toBe(mode)
})

it.skipIf(process.platform === 'win32')('a file marked read-only stays as it is', async () => {
  const path = join(folder, '工程.bvkp')
  // 0o444 & 0o222 is 0, which is refused before a temporary file is written.
  await writeFile(path, '旧', { mode: 0o444 })
  await expect(writeFileAtomically(path, '新')).rejects.toMatchObject({ code: 'NO_PERMISSION' })
  expect(await readFile(path, 'utf8')).toBe('旧')
})

it('a missing folder fails with the error of the system', async () => {
  await expect(writeFileAtomically(join(folder, '没有', '甲'), '')).rejects.toThrow('ENOENT')
})
