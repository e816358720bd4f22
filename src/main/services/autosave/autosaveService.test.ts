import { chmod, readdir, stat } from 'node:fs/promises'
import { hostname } from 'node:os'
import { join } from 'node:path'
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
    expect(await readdir(join(desk.dataFolder, 'autosave'))).toEqual(['untitled.bvkp.autosave'])
    expect(await desk.ask('autosave:read', null)).toEqual({ ok: true, data: savedText(text) })
    expect(await desk.ask('autosave:clear', null)).toEqual({ ok: true })
    expect(await desk.ask('autosave:clear', null)).toEqual({ ok: true })
    const answer = await desk.ask('autosave:check', null)
    expect(answer).toEqual({ ok: true, data: { exists: false, newer: false } })
  })

  it('from an earlier run stays until its user knows of it', async () => {
    for (const path of [desk.path('工程.bvkp'), null]) {
      const nextRun = createAutosaveService({ ...desk, folder: () => desk.dataFolder })
      const [early, late] = [savedAt('2025-01-02T03:04:05Z'), savedAt('2025-01-02T03:04:06Z')]
      await desk.ask('autosave:write', path, early)
      await nextRun.write(path, late)
      expect(await nextRun.read(path)).toEqual({ ok: true, data: savedText(late) })
      await nextRun.clear(path)
      expect(await nextRun.read(path)).toEqual({ ok: true, data: savedText(early) })
      await nextRun.clear(path)
      expect(await nextRun.check(path)).toEqual({ ok: true, data: { exists: false, newer: false } })
    }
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

  describe('of a computer that shares the folder', () => {
    const none = { ok: true, data: { exists: false, newer: false } }
    const newer = { ok: true, data: { exists: true, newer: true } }
    const [mine, hers] = [savedAt('2025-01-02T03:04:05Z'), savedAt('2025-01-02T03:04:06Z')]
    let colleague: ReturnType<typeof createAutosaveService>
    let path: string
    beforeEach(() => {
      colleague = createAutosaveService({ ...desk, folder: () => desk.path('colleague') })
      path = desk.path('工程.bvkp')
      vi.useFakeTimers({ toFake: ['Date'] })
      return () => void vi.useRealTimers()
    })
    const later = (minutes: number) => vi.setSystemTime(Date.now() + minutes * 60_000)

    async function leftBehind(): Promise<string> {
      const answer = await colleague.check(path)
      expect(answer).toEqual({
        ok: true,
        data: {
          exists: true,
          newer: true,
          author: { id: expect.any(String), name: expect.stringContaining(hostname()) },
        },
      })
      return (answer.ok && answer.data.author?.id) || ''
    }

    it('is neither offered nor lost while that may be at work', async () => {
      desk.settings.set('preferences.autosaveIntervalMs', 30 * 60_000)
      await desk.ask('autosave:write', path, mine)
      later(50)
      expect(await colleague.check(path)).toEqual(none)
      expect(await colleague.write(path, hers)).toEqual({ ok: true })
      expect(await desk.ask('autosave:read', path)).toEqual({ ok: true, data: savedText(mine) })
      expect(await colleague.read(path)).toEqual({ ok: true, data: savedText(hers) })
      expect(await colleague.clear(path)).toEqual({ ok: true })
      expect(await desk.ask('autosave:check', path)).toEqual(newer)
    })

    it('waits for its author when a colleague does without it', async () => {
      await desk.ask('autosave:write', path, mine)
      later(10)
      await colleague.clear(path, await leftBehind())
      expect(await colleague.check(path)).toEqual(none)
      expect(await desk.ask('autosave:check', path)).toEqual(newer)
      await desk.ask('autosave:clear', path)
      expect(await desk.names()).toEqual([])
    })

    it('stays beside what its author has left later', async () => {
      const nextRun = () => createAutosaveService({ ...desk, folder: () => desk.dataFolder })
      await desk.ask('autosave:write', path, mine)
      later(1)
      await nextRun().write(path, hers)
      later(10)
      await colleague.clear(path, await leftBehind())
      const author = nextRun()
      expect(await author.read(path)).toEqual({ ok: true, data: savedText(hers) })
      await author.clear(path)
      expect(await author.read(path)).toEqual({ ok: true, data: savedText(mine) })
    })

    it('belongs to both when a colleague goes on with it', async () => {
      await desk.ask('autosave:write', path, mine)
      later(10)
      const text = { ok: true, data: savedText(mine) }
      expect(await colleague.read(path, await leftBehind())).toEqual(text)
      expect([await colleague.check(path), await colleague.read(path)]).toEqual([newer, text])
      await colleague.clear(path)
      expect(await desk.ask('autosave:read', path)).toEqual(text)
    })

    it('is the newest one when it was set aside during a write', async () => {
      await desk.ask('autosave:write', path, mine)
      const early = await desk.text('.工程.bvkp.autosave')
      later(10)
      await colleague.clear(path, await leftBehind())
      const newest = early.replace(/(?<=^\{\s*"backupBy": "\w+ )\d+/, String(Date.now()))
      await desk.put('.工程.bvkp.autosave', newest.replace('03:04:05', '03:04:07'))
      expect(await desk.ask('autosave:read', path)).toEqual({
        ok: true,
        data: savedText(savedAt('2025-01-02T03:04:07Z')),
      })
      await desk.ask('autosave:clear', path)
      expect(await desk.names()).toEqual([])
    })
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
