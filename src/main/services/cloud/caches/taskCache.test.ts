/*
 * Runs TaskCache on real files in a scratch folder and checks both what a reader gets back and
 * what is left on disk. The helper gives a test its own folder, cache and a read bound to revision
 * 1 of one fixed task, so a sample package has to be written before that read finds anything.
 * Tests that damage, copy or move a revision find its folder through the workingCopyPath of a good
 * read, which therefore has to come first.
 */
import { cpSync, readFileSync, renameSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { expect, it } from 'vitest'
import { scratchFolder } from '@/testing/scratchFolder'
import { MOCK_IDS } from '../demo/fixtures/fixedValues'
import { filesBelow, IMAGE, IMAGE_ENTRY, promiseOf, sampleTask } from '../testing/samplePackages'
import { TaskCache, type TaskPackageInput } from './taskCache'

function desk() {
  const folder = scratchFolder()
  const cache = new TaskCache(folder)
  const read = () => cache.readPackage(MOCK_IDS.team, MOCK_IDS.printer, MOCK_IDS.taskNew, 1)
  return { folder, cache, read }
}

it('keeps a package without its addresses, and asks for a stored image only once', async () => {
  const { cache, read } = desk()
  const input = sampleTask()
  // The manifest names the image in both writes, but its bytes come with the first alone. The
  // second passes because assetsToStore skips an image whose file is already in the store.
  input.manifest.assets = [IMAGE_ENTRY]
  await cache.writePackage({ ...input, assets: [IMAGE] })
  const manifest = await cache.writePackage(input)
  expect(await read()).toMatchObject({
    manifest,
    datasetText: input.datasetText,
    workingCopyText: null,
  })
  expect(JSON.stringify(manifest)).not.toMatch(/url/i)
})

// A row replaces whole manifest fields and leaves the texts, the outer ids and the assets as they
// were, so the manifest no longer fits its input. The path and content checks fail before the disk
// is touched; a missing image is noticed in assetsToStore, ahead of the first write.
it.each<[Partial<TaskPackageInput['manifest']>, string]>([
  [{ taskId: '../x' }, '缓存路径字段 taskId 无效'],
  [{ taskId: '..\\x' }, '缓存路径字段 taskId 无效'],
  [{ revision: 1.5 }, '任务修订号无效'],
  [{ teamId: '../x' }, '任务包团队与缓存目录不一致'],
  [{ dataset: sampleTask(2).manifest.dataset }, '资料内容完整性校验失败'],
  [{ assets: [IMAGE_ENTRY] }, '任务包缺少图片资源'],
  [{ assets: [{ ...IMAGE_ENTRY, sha256: '../x' }] }, '图片资源哈希无效'],
])('refuses a manifest and writes nothing (%#)', async (changes, message) => {
  const { folder, cache } = desk()
  const input = sampleTask()
  Object.assign(input.manifest, changes)
  await expect(cache.writePackage(input)).rejects.toThrow(message)
  expect(filesBelow(folder)).toEqual([])
})

it('fails on a damaged revision and leaves it; one without a manifest is not cached', async () => {
  const { cache, read } = desk()
  await cache.writePackage(sampleTask())
  const revision = dirname((await read())?.workingCopyPath ?? '')
  writeFileSync(join(revision, 'template.bvkt.json'), '{}')
  await expect(read()).rejects.toThrow('模板内容完整性校验失败')
  expect(readFileSync(join(revision, 'template.bvkt.json'), 'utf8')).toBe('{}')
  // The template is still damaged here. Null comes back because readRevision looks for the
  // manifest first and reads nothing else without it; writePackage writes the manifest last for
  // the same reason.
  rmSync(join(revision, 'manifest.json'))
  expect(await read()).toBeNull()
})

it('takes neither the folder of another revision nor the copy of a colleague for its own', async () => {
  const { cache, read } = desk()
  await cache.writePackage(sampleTask())
  const { workingCopyPath = '' } = (await read()) ?? {}
  const revision = dirname(workingCopyPath)
  // The copied folder is whole and its contents match their promises, so only the comparison of
  // the manifest's revision 1 with the requested 2 can refuse it.
  cpSync(revision, join(dirname(revision), 'r2'), { recursive: true })
  await expect(
    cache.readPackage(MOCK_IDS.team, MOCK_IDS.printer, MOCK_IDS.taskNew, 2),
  ).rejects.toThrow('任务缓存目录与清单不一致')

  const { team: teamId, taskNew: taskId } = MOCK_IDS
  for (const userId of [MOCK_IDS.printer, MOCK_IDS.admin]) {
    const text = JSON.stringify({ cloud: { kind: 'task', teamId, userId, taskId, revision: 1 } })
    writeFileSync(workingCopyPath, text)
    const isOwn = userId === MOCK_IDS.printer
    expect((await read())?.workingCopyText).toBe(isOwn ? text : null)
    if (!isOwn) expect(readFileSync(`${workingCopyPath}.unusable`, 'utf8')).toBe(text)
  }
})

it('neither reads nor writes through a link that leads out of the account folder', async () => {
  const { cache, read } = desk()
  await cache.writePackage(sampleTask())
  // Three steps up from the working copy: the revision folder, the task folder, then the tasks
  // folder that is swapped for a link.
  const tasks = dirname(dirname(dirname((await read())?.workingCopyPath ?? '')))
  const outside = join(scratchFolder(), 'outside')
  renameSync(tasks, outside)
  symlinkSync(outside, tasks)
  const before = filesBelow(outside)
  await expect(read()).rejects.toThrow('云端缓存目录不在账号目录内')
  await expect(cache.writePackage(sampleTask(2))).rejects.toThrow('云端缓存目录不在账号目录内')
  expect(filesBelow(outside)).toEqual(before)
})

it('shows no reader a revision that is half written over', async () => {
  const { cache, read } = desk()
  let isWriting = true
  const writing = (async () => {
    for (const templateText of ['a', 'b', 'c', 'd']) {
      const input = { ...sampleTask(), templateText }
      // The promise has to follow the text, or assertContent would refuse the package before it is
      // written.
      Object.assign(input.manifest.template, promiseOf(templateText))
      await cache.writePackage(input)
    }
  })().finally(() => (isWriting = false))
  // Reads and writes of one revision share a queue keyed by its folder. Without it a read could
  // meet text 'b' beside the manifest for 'a' and reject, which would fail the test. Null before
  // the first write is fine.
  for (let reads = 0; reads < 1000; reads++) if (isWriting) await read()
  await writing
  expect((await read())?.templateText).toBe('d')
})
