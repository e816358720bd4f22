/*
 * Tests the backups of projects, mostly through the same channels that a page uses, on a desk of
 * real files that is set up anew for each test. The tests cover which of project and backup counts
 * as newer, who may read a backup, where it lies, and that programs sharing a folder leave each
 * other's backups alone. Most of them write a backup, change something around it, and then check,
 * read or clear.
 */
import { chmod, readdir, stat } from 'node:fs/promises'
import { join } from 'node:path'
import { afterEach, beforeEach, describe, expect, it, onTestFinished } from 'vitest'
import { mountTinyDisk } from '@tests/tinyDisk'
import { openFileDesk, projectText, savedText } from '../testing/fileDesk'
import { createAutosaveService } from './autosaveService'
import { programId } from './backupPath'

let desk: Awaited<ReturnType<typeof openFileDesk>>
beforeEach(async () => {
  desk = await openFileDesk()
})
afterEach(() => desk.end())

const missing = { ok: true, data: { exists: false, newer: false } }
const offered = { ok: true, data: { exists: true, newer: true } }
const refusal = (code: string) => ({ ok: false, error: { code } })
/**
 * Texts made here differ only in the time of saving, so that time alone decides the comparisons.
 */
const savedAt = (updatedAt: string) =>
  projectText({ meta: { name: '工程', createdAt: '', updatedAt, appVersion: '1.0.0' } })

describe('a backup', () => {
  // The times are compared as moments, not as text: 11:04:05 at +08:00 is 03:04:05Z, the very time
  // of the project, and an equal time is not newer.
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

  // With no usable time on the project's side the backup is offered, since it may hold the only
  // readable work.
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

  // The backup takes over the project's mode, and its owner may write in any case: 0o440 becomes
  // 0o640, while group and others gain nothing.
  it.each([
    { project: 0o600, backup: 0o600 },
    { project: 0o664, backup: 0o664 },
    { project: 0o440, backup: 0o640 },
  ])('is open to no more people than its project: %o', async ({ project, backup }) => {
    const text = savedAt('2025-01-02T03:04:05Z')
    await desk.put('工程.bvkp', text)
    await chmod(desk.path('工程.bvkp'), project)
    await desk.ask('autosave:write', desk.path('工程.bvkp'), text)
    const [name = ''] = await desk.names()
    // The mask leaves the nine permission bits; `mode` also holds the type of the file.
    expect((await stat(desk.path(name))).mode & 0o777).toBe(backup)
  })

  it('that cannot be recovered is corrupted', async () => {
    for (const text of ['{', savedAt('')]) {
      await desk.put('.工程.bvkp.autosave', text)
      const answer = await desk.ask('autosave:check', desk.path('工程.bvkp'))
      expect(answer).toEqual(refusal('FILE_CORRUPTED'))
      await desk.ask('autosave:clear', desk.path('工程.bvkp'))
    }
  })

  it('of an untitled project lies in the data folder', async () => {
    const text = savedAt('2025-01-02T03:04:05Z')
    expect(await desk.ask('autosave:write', null, text)).toEqual({ ok: true })
    expect(await readdir(join(desk.dataFolder, 'autosave'))).toEqual(['untitled.bvkp.autosave'])
    expect(await desk.ask('autosave:read', null)).toEqual({ ok: true, data: savedText(text) })
    expect(await desk.ask('autosave:clear', null)).toEqual({ ok: true })
    // The second clear finds nothing to remove and succeeds all the same.
    expect(await desk.ask('autosave:clear', null)).toEqual({ ok: true })
    const answer = await desk.ask('autosave:check', null)
    expect(answer).toEqual({ ok: true, data: { exists: false, newer: false } })
  })

  it('goes through its requests in order, past one that fails', async () => {
    const path = desk.path('工程.bvkp')
    // All five are sent without waiting for one another. The check still sees the first backup,
    // because the broken text is refused and does not replace it. The last clear removes what the
    // fourth request wrote, so the folder ends up empty.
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
    // Each name has 83 characters of three bytes in UTF-8 and five more for the ending, 254 in
    // all. Common file systems allow 255, so there is no room for a prefix and a further ending.
    // The two names differ only in their last character, which a shortened backup name must still
    // tell apart.
    const [first, second] = ['甲', '乙'].map((last) => desk.path(`${'长'.repeat(82)}${last}.bvkp`))
    const text = savedAt('2025-01-02T03:04:05Z')
    expect(await desk.ask('autosave:write', first, text)).toEqual({ ok: true })
    // Clearing the second project must not take the backup of the first with it.
    expect(await desk.ask('autosave:clear', second)).toEqual({ ok: true })
    expect(await desk.ask('autosave:read', first)).toEqual({ ok: true, data: savedText(text) })
    expect(await desk.ask('autosave:clear', first)).toEqual({ ok: true })
    expect(await desk.names()).toEqual([])
  })

  it('is out of reach for the other programs that share its folder', async () => {
    // A second service on the same files, different only in its data folder, stands for another
    // user's program.
    const colleague = createAutosaveService({ ...desk, folder: () => desk.path('colleague') })
    const path = desk.path('工程.bvkp')
    const [mine, theirs] = [savedAt('2025-01-02T03:04:05Z'), savedAt('2025-01-02T03:04:06Z')]
    await desk.ask('autosave:write', path, mine)
    expect(await colleague.check(path)).toEqual(missing)
    await colleague.write(path, theirs)
    expect(await colleague.read(path)).toEqual({ ok: true, data: savedText(theirs) })
    await colleague.clear(path)
    // The colleague has written and cleared for the same project by now, and the own backup is
    // still there with its own text.
    expect(await desk.ask('autosave:check', path)).toEqual(offered)
    expect(await desk.ask('autosave:read', path)).toEqual({ ok: true, data: savedText(mine) })
  })

  // The signatures are functions because the table is built before `beforeEach` has made the desk
  // whose folder the first one needs.
  it.each([
    { author: 'this program', signature: () => programId(desk.dataFolder), isFound: true },
    { author: 'nobody named', signature: () => null, isFound: true },
    { author: 'a colleague', signature: () => '0123abcd', isFound: false },
  ])('in the common place of older versions, of $author: $isFound', async (given) => {
    const id = given.signature()
    const project = JSON.parse(savedAt('2025-01-02T03:04:05Z'))
    // The signature is the program's id, a space and a number, in a field that stands before those
    // of the project. Without an id the text stays unsigned.
    const signed = id === null ? project : { backupBy: `${id} 1735787045000`, ...project }
    const common = '.工程.bvkp.autosave'
    await desk.put(common, JSON.stringify(signed, null, 2))
    const path = desk.path('工程.bvkp')
    expect(await desk.ask('autosave:check', path)).toEqual(given.isFound ? offered : missing)
    expect((await desk.ask('autosave:read', path)).ok).toBe(given.isFound)
    await desk.ask('autosave:clear', path)
    // Clearing follows the same rule as finding: a backup signed by someone else stays where it
    // is.
    expect(await desk.names()).toEqual(given.isFound ? [] : [common])
  })

  it('that does not exist is cleared on a read-only disk', async ({ skip }) => {
    // Mounting needs rights that not every user has, so the test is skipped where it fails.
    const disk = mountTinyDisk({ isReadOnly: true })
    if (!disk) return skip('this user may not mount a disk')
    onTestFinished(disk.remove)
    // Nothing was ever written there, so the clear must succeed without needing to change the
    // disk.
    expect(await desk.ask('autosave:clear', join(disk.folder, '工程.bvkp'))).toEqual({ ok: true })
  })

  it('belongs to an absolute path or to none', async () => {
    // Null is the one way to name no project; a relative path or a left-out argument is refused
    // and not taken for an untitled one.
    for (const bad of ['工程.bvkp', '', undefined]) {
      expect(await desk.ask('autosave:read', bad)).toEqual(refusal('INVALID_ARGUMENT'))
    }
  })
})
