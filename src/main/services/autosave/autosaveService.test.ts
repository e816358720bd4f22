import { join } from 'node:path'
import { chmod, readFile, stat } from 'node:fs/promises'
import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest'
import { mountTinyDisk } from '@tests/tinyDisk'
import { openFileDesk, projectText, savedText } from '../testing/fileDesk'
import { createAutosaveService } from './autosaveService'

let desk: Awaited<ReturnType<typeof openFileDesk>>
beforeEach(async () => {
  desk = await openFileDesk()
})
afterEach(() => desk.end())

const refusal = (code: string) => ({ ok: false, error: { code } })
const savedAt = (updatedAt: string) =>
  projectText({ meta: { name: '工程', createdAt: '', updatedAt, appVersion: '1.0.0' } })

describe('a backup', () => {
  it.each([
    ['saved one second later', savedAt('2025-01-02T03:04:06Z'), true],
    ['saved at the same time, in another zone', savedAt('2025-01-02T11:04:05+08:00'), false],
    ['saved earlier', savedAt('2025-01-02T03:04:04Z'), false],
  ])('%s than its project', async (_, text, newer) => {
    await desk.ask('autosave:write', desk.path('工程.bvkp'), text)
    // Written later, which says nothing about the work in it.
    await desk.put('工程.bvkp', savedAt('2025-01-02T03:04:05Z'))
    const answer = await desk.ask('autosave:check', desk.path('工程.bvkp'))
    expect(answer).toEqual({ ok: true, data: { exists: true, newer } })
  })

  it.each([
    ['is missing', null],
    ['no longer parses', '{'],
    ['has no time', savedAt('昨天')],
  ])('is newer than a project that %s', async (_, project) => {
    const path = desk.path('工程.bvkp')
    await desk.ask('autosave:write', path, savedAt('2025-01-02T03:04:05Z'))
    if (project !== null) await desk.put('工程.bvkp', project)
    const answer = await desk.ask('autosave:check', path)
    expect(answer).toEqual({ ok: true, data: { exists: true, newer: true } })
  })

  it.each([
    { project: 0o600, backup: 0o600 },
    { project: 0o664, backup: 0o664 },
    { project: 0o440, backup: 0o640 },
  ])('is open to no more people than its project: %o', async ({ project, backup }) => {
    const text = savedAt('2025-01-02T03:04:05Z')
    await desk.put('工程.bvkp', text)
    await chmod(desk.path('工程.bvkp'), project)
    await desk.ask('autosave:write', desk.path('工程.bvkp'), text)
    expect((await stat(desk.path('.工程.bvkp.autosave'))).mode & 0o777).toBe(backup)
  })

  it('that cannot be recovered is corrupted', async () => {
    for (const text of ['{', savedAt('')]) {
      await desk.put('.工程.bvkp.autosave', text)
      const answer = await desk.ask('autosave:check', desk.path('工程.bvkp'))
      expect(answer).toEqual(refusal('FILE_CORRUPTED'))
    }
  })

  it('of an untitled project lies in the data folder', async () => {
    const text = savedAt('2025-01-02T03:04:05Z')
    expect(await desk.ask('autosave:write', null, text)).toEqual({ ok: true })
    const path = join(desk.dataFolder, 'autosave', 'untitled.bvkp.autosave')
    expect(await readFile(path, 'utf8')).toBe(savedText(text))
    expect(await desk.ask('autosave:read', null)).toEqual({ ok: true, data: savedText(text) })
    expect(await desk.ask('autosave:clear', null)).toEqual({ ok: true })
    expect(await desk.ask('autosave:clear', null)).toEqual({ ok: true })
    const answer = await desk.ask('autosave:check', null)
    expect(answer).toEqual({ ok: true, data: { exists: false, newer: false } })
  })

  it('goes through its requests in order, past one that fails', async () => {
    const path = desk.path('工程.bvkp')
    const answers = await Promise.all([
      desk.ask('autosave:write', path, savedAt('2025-01-02T03:04:05Z')),
      desk.ask('autosave:write', path, '{'),
      desk.ask('autosave:check', path),
      desk.ask('autosave:write', path, savedAt('2025-01-02T03:04:06Z')),
      desk.ask('autosave:clear', path),
    ])
    expect(answers).toEqual([
      { ok: true },
      refusal('FILE_CORRUPTED'),
      { ok: true, data: { exists: true, newer: true } },
      { ok: true },
      { ok: true },
    ])
    expect(await desk.names()).toEqual([])
  })

  it('is kept for each of two projects with the longest names', async () => {
    const [first, second] = ['甲', '乙'].map((last) => desk.path(`${'长'.repeat(82)}${last}.bvkp`))
    const text = savedAt('2025-01-02T03:04:05Z')
    expect(await desk.ask('autosave:write', first, text)).toEqual({ ok: true })
    expect(await desk.ask('autosave:clear', second)).toEqual({ ok: true })
    expect(await desk.ask('autosave:read', first)).toEqual({ ok: true, data: savedText(text) })
    expect(await desk.ask('autosave:clear', first)).toEqual({ ok: true })
    expect(await desk.names()).toEqual([])
  })

  it('of a computer that shares the folder is neither lost nor offered while that is at work', async () => {
    const { files, log } = desk
    const colleague = createAutosaveService({ files, log, folder: () => desk.path('colleague') })
    const path = desk.path('工程.bvkp')
    const [mine, hers] = [savedAt('2025-01-02T03:04:05Z'), savedAt('2025-01-02T03:04:06Z')]
    const none = { ok: true, data: { exists: false, newer: false } }
    const newer = { ok: true, data: { exists: true, newer: true } }

    await desk.ask('autosave:write', path, mine)
    expect(await colleague.check(path)).toEqual(none)
    expect(await colleague.write(path, hers)).toEqual({ ok: true })
    expect(await desk.ask('autosave:read', path)).toEqual({ ok: true, data: savedText(mine) })
    expect(await colleague.read(path)).toEqual({ ok: true, data: savedText(hers) })
    expect(await colleague.clear(path)).toEqual({ ok: true })
    expect(await desk.ask('autosave:check', path)).toEqual(newer)

    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 3_600_000 })
    onTestFinished(() => void vi.useRealTimers())
    await colleague.clear(path)
    expect(await colleague.check(path)).toEqual(newer)
    await colleague.clear(path)
    expect(await desk.ask('autosave:check', path)).toEqual(none)
  })

  it('that does not exist is cleared on a read-only disk', async ({ skip }) => {
    const disk = mountTinyDisk({ isReadOnly: true })
    if (!disk) return skip('this user may not mount a disk')
    onTestFinished(disk.remove)
    expect(await desk.ask('autosave:clear', join(disk.folder, '工程.bvkp'))).toEqual({ ok: true })
  })

  it('belongs to an absolute path or to none', async () => {
    for (const bad of ['工程.bvkp', '', undefined]) {
      expect(await desk.ask('autosave:read', bad)).toEqual(refusal('INVALID_ARGUMENT'))
    }
  })
})
