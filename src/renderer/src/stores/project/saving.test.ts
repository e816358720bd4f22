/*
 * Runs saves of a whole project page against files on the disk and checks both sides: what the
 * file holds, and whether the project still counts as changed. Hooks set with `page.during` act in
 * the middle of a write, and `page.choose` and `page.press` give the answers to dialogs
 * beforehand. Each test gets a new page and calls `initialize` before it works with the project,
 * mostly through `openFile`.
 */
import { rm } from 'node:fs/promises'
import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest'
import { sheetOf } from '../sheet/testing/openSheet'
import { useTemplateStore } from '../template/templateStore'
import { fileWith, openProjectPage, type ProjectPage } from './testing/openProjectPage'

let page: ProjectPage['page']
let project: ProjectPage['project']
let sheet: ProjectPage['sheet']
beforeEach(async () => {
  ;({ page, project, sheet } = await openProjectPage())
})

const cellIn = async (name: string) => JSON.parse(await page.text(name)).sheet.rows[0].cells[0]

/**
 * The opening is checked here, so that a test cannot go on with a project that never opened.
 */
async function openFile(name: string, text: string) {
  await page.put(name, text)
  await project.initialize()
  expect(await project.openProject(page.path(name))).toBe(true)
}

describe('a saved file', () => {
  it('keeps what only others know, drops personal settings and is newer than before', async () => {
    // This time lies ahead of the clock, so stamping the present moment would make the file older.
    // The save has to go one millisecond past it: 00.000 becomes 00.001.
    const meta = { name: '春装', createdAt: '', updatedAt: '2099-01-01T00:00:00.000Z' }
    const foreign = { preferences: { x: 1 }, designer: {}, myKey: { a: [1, 2] } }
    await openFile('春装.bvkp', JSON.stringify({ ...JSON.parse(fileWith('A1')), meta, ...foreign }))
    expect(project.isDirty).toBe(false)
    sheet.setCell(0, 0, 'A2')
    expect([project.isDirty, await project.save(), project.isDirty]).toEqual([true, true, false])

    const saved = JSON.parse(await page.text('春装.bvkp'))
    expect(saved).toMatchObject({
      myKey: { a: [1, 2] },
      meta: { name: '春装', updatedAt: '2099-01-01T00:00:00.001Z' },
      sheet: { rows: [{ cells: ['A2'] }] },
    })
    expect(saved).not.toHaveProperty('preferences')
    expect(saved).not.toHaveProperty('designer')
  })

  it('lacks an edit made while it was written, and the project says so', async () => {
    await openFile('a.bvkp', fileWith('1'))
    sheet.setCell(0, 0, '2')
    // The snapshot was taken before the write began, so the file gets '2' while the cell holds
    // '3'. The project must stay changed, or the '3' would be lost unnoticed.
    page.during('file:writeIfDigest', () => sheet.setCell(0, 0, '3'))
    expect([await project.save(), project.isDirty, await cellIn('a.bvkp')]).toEqual([
      true,
      true,
      '2',
    ])
    expect([await project.save(), project.isDirty, await cellIn('a.bvkp')]).toEqual([
      true,
      false,
      '3',
    ])
  })

  it('has what was edited during a save that took a minute', async () => {
    await openFile('a.bvkp', fileWith('1'))
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] })
    onTestFinished(() => void vi.useRealTimers())
    const later: Promise<boolean>[] = []
    // Both saves queue behind the one being written. The first of them writes the '3'; the second
    // then finds nothing changed and returns true without writing. They are collected and not
    // awaited here, since they wait for the very save that this hook holds up.
    page.during('file:writeIfDigest', async () => {
      sheet.setCell(0, 0, '3')
      later.push(project.save(), project.save())
      await vi.advanceTimersByTimeAsync(60_000)
    })
    sheet.setCell(0, 0, '2')
    expect([await project.save(), ...(await Promise.all(later))]).toEqual([true, true, true])
    expect([project.isDirty, await cellIn('a.bvkp')]).toEqual([false, '3'])
  })

  it('has all of a long undo that began while the save waited for a backup', async () => {
    const rows = Array.from({ length: 2100 }, () => ['1'])
    await openFile('a.bvkp', fileWith('', { sheet: sheetOf(['货号'], rows) }))
    sheet.setCells(rows.map((_, rowIndex) => ({ rowIndex, colIndex: 0, value: '' })))
    vi.useFakeTimers({ toFake: ['performance'] })
    onTestFinished(() => void vi.useRealTimers())
    // The save waits for this backup before it takes its snapshot, which leaves a gap for the undo
    // to start in. The backup's failure must not stop the save either.
    page.during('autosave:write', () => {
      throw new Error('It ends before the undo')
    })
    void project.autosaveNow()
    const saved = project.save()
    // As on a slow computer: each batch uses up its time.
    void sheet.undo(() => vi.advanceTimersByTime(100))
    expect([await saved, project.isDirty]).toEqual([true, false])
    // The file held '1' in each row before the cells were emptied. A snapshot from the middle of
    // the undo would still have empty cells.
    expect(JSON.parse(await page.text('a.bvkp')).sheet.rows.at(-1).cells).toEqual(['1'])
  })

  it('is never written from an incomplete document', async () => {
    await openFile('a.bvkp', fileWith('1'))
    const { label } = project
    project.label = { ...label, width: Number.NaN }
    expect([await project.save(), project.saveGuardMessage]).toEqual([
      false,
      '工程数据不完整，已拒绝保存，原文件没有被改写。请检查模板与表格后重试。',
    ])
    // The text is compared whole, so even a rewrite with the same content in another form would
    // show.
    expect(await page.text('a.bvkp')).toBe(fileWith('1'))
    // With a valid width the next check finds no errors, which also clears the message of the
    // refusal.
    project.label = label
    expect([await project.save(), project.saveGuardMessage]).toEqual([true, ''])
  })
})

it('every edit makes a project changed, also one that takes an edit back', async () => {
  await openFile('a.bvkp', fileWith('1'))
  const templates = useTemplateStore()
  // The order matters: the undo takes back the cell edit before it. The print log gets a copy with
  // the same entries, so the assignment alone has to count.
  const edits: [string, () => unknown][] = [
    ['a cell', () => sheet.setCell(0, 0, '2')],
    ['an undo', () => sheet.undo()],
    ['an element', () => templates.addElement('text', 1, 1)],
    ['the paper', () => (project.label = { ...project.label, width: 60 })],
    ['a print log', () => (project.printLogs = [...project.printLogs])],
  ]
  for (const [name, edit] of edits) {
    // Each edit starts from an unchanged project, or the flag of the one before would hide its
    // failure.
    project.clearDirty()
    edit()
    expect([name, project.isDirty]).toEqual([name, true])
  }
  project.clearDirty()
  // The undo has put '1' back, so this sets the value that is already there. Neither that nor a
  // selection is a change.
  sheet.setCell(0, 0, '1')
  templates.setSelection([])
  expect(project.isDirty).toBe(false)
})

describe('a file that another program changed', () => {
  // Leaves three versions: 'ours' is what the project was opened from, 'edited' is in the page,
  // and 'theirs' is on the disk.
  beforeEach(async () => {
    await openFile('a.bvkp', fileWith('ours'))
    sheet.setCell(0, 0, 'edited')
    await page.put('a.bvkp', fileWith('theirs'))
  })

  it('is not overwritten before the user says so', async () => {
    expect([await project.save(), project.diskConflict, project.diskConflictFileName]).toEqual([
      false,
      'changed',
      'a.bvkp',
    ])
    expect(await page.text('a.bvkp')).toBe(fileWith('theirs'))
    await project.resolveDiskConflict('cancel')
    expect([project.diskConflict, project.isDirty]).toEqual([null, true])

    // The cancel closed the conflict but settled nothing, so this save runs into the changed file
    // again. While a conflict is open, a save returns false without trying.
    await project.save()
    await project.resolveDiskConflict('overwrite')
    expect([project.diskConflict, project.isDirty]).toEqual([null, false])
    expect(await cellIn('a.bvkp')).toBe('edited')
  })

  it('can be taken instead of the own version', async () => {
    await project.save()
    await project.resolveDiskConflict('reload')
    expect([project.diskConflict, project.isDirty, sheet.rows[0]?.cells[0]]).toEqual([
      null,
      false,
      'theirs',
    ])
    expect(project.warnings).toEqual(['文件已更新为最新版本'])
  })

  it('stays beside the own version, but not under the same name', async () => {
    await project.save()
    // One answer for each of the two dialogs. The first is the file in conflict, which is refused
    // and leaves the conflict open; the second gives a new name.
    page.choose(page.path('a.bvkp'), page.path('b.bvkp'))
    await project.resolveDiskConflict('saveAs')
    expect([project.diskConflict, project.lastSaveIssue]).toEqual([
      'changed',
      '请选择不同的文件名或位置，保留原文件里的新版。',
    ])
    await project.resolveDiskConflict('saveAs')
    expect([project.diskConflict, project.fileName]).toEqual([null, 'b.bvkp'])
    expect([await cellIn('a.bvkp'), await cellIn('b.bvkp')]).toEqual(['theirs', 'edited'])
  })

  it('and then deleted is put back only when the user says so', async () => {
    await project.save()
    await page.remove('a.bvkp')
    // The user agreed to lose the version he was told of, and that one is gone. The conflict turns
    // into 'missing' and needs a consent of its own.
    await project.resolveDiskConflict('overwrite')
    expect([project.diskConflict, await page.names()]).toEqual(['missing', []])
    await project.resolveDiskConflict('overwrite')
    expect([project.diskConflict, await cellIn('a.bvkp')]).toEqual([null, 'edited'])
  })

  it('holds back a close until the conflict is settled', async () => {
    page.press('保存')
    // Not awaited: the close stays pending until the conflict that its save runs into is resolved
    // below.
    const cancelled = project.requestClose()
    await expect.poll(() => project.diskConflict).toBe('changed')
    await project.resolveDiskConflict('cancel')
    expect([await cancelled, page.window.isDestroyed()]).toEqual([false, false])

    const closing = project.requestClose()
    await expect.poll(() => project.diskConflict).toBe('changed')
    await project.resolveDiskConflict('overwrite')
    expect([await closing, page.window.isDestroyed()]).toEqual([true, true])
    expect(await cellIn('a.bvkp')).toBe('edited')
  })
})

it('the first save onto an existing file asks like any other overwriting', async () => {
  await page.put('old.bvkp', fileWith('old'))
  await project.initialize()
  sheet.setSheet(sheetOf(['货号'], [['new']]))
  page.choose(page.path('old.bvkp'))
  // The path is taken over only after a successful write, so the refused save leaves the project
  // without one. The conflict remembers the chosen path for the overwriting.
  expect([await project.save(), project.diskConflict, project.filePath]).toEqual([
    false,
    'changed',
    null,
  ])
  expect(await cellIn('old.bvkp')).toBe('old')
  await project.resolveDiskConflict('overwrite')
  expect([await cellIn('old.bvkp'), project.fileName]).toEqual(['new', 'old.bvkp'])
})

it('an existing file taken instead of the first save is the one that the next start opens', async () => {
  await page.put('old.bvkp', fileWith('old'))
  await project.initialize()
  sheet.setSheet(sheetOf(['货号'], [['new']]))
  page.choose(page.path('old.bvkp'))
  await project.save()
  await project.resolveDiskConflict('reload')
  // The project had no path before, so the reload must also record the file as the last opened
  // one.
  expect([sheet.rows[0]?.cells[0], page.settings.get('lastOpenedFile')]).toEqual([
    'old',
    page.path('old.bvkp'),
  ])
})

it('an existing file taken instead of the first save comes with the work that a crash left', async () => {
  await page.put('old.bvkp', fileWith('old'))
  const meta = { name: '', createdAt: '', updatedAt: '2050-01-01T00:00:00.000Z' }
  await page.put('.old.bvkp.autosave', fileWith('left', { meta }))
  await project.initialize()
  sheet.setSheet(sheetOf(['货号'], [['new']]))
  page.choose(page.path('old.bvkp'))
  await project.save()
  page.press('恢复')
  // The project has no path yet, so this file does not count as the open one, whose backup would
  // be passed over.
  await project.resolveDiskConflict('reload')
  // The recovered work is in no project file yet, so the project counts as changed.
  expect([sheet.rows[0]?.cells[0], project.isDirty]).toEqual(['left', true])
})

it('a file that is gone with its folder can be saved elsewhere', async () => {
  await openFile('a.bvkp', fileWith('1'))
  // Without its folder the write fails with an error instead of reporting a missing file; the save
  // shows both as 'missing'.
  await rm(page.path('.'), { recursive: true })
  expect([await project.save(), project.diskConflict]).toEqual([false, 'missing'])
  // Overwriting cannot work without the folder either. The conflict has to come back with the
  // resolving flag released, so that the user can still choose another place.
  await project.resolveDiskConflict('overwrite')
  expect([project.diskConflict, project.resolvingDiskConflict]).toEqual(['missing', false])
})

it('a save that cannot be written keeps the changes and names the file', async () => {
  await openFile('a.bvkp', fileWith('1'))
  sheet.setCell(0, 0, '2')
  // For a file chosen anew, a missing folder is a plain file error and no conflict. The error
  // names the target, while the project keeps its old path.
  page.choose(page.path('missing/b.bvkp'))
  expect([await project.saveAs(), project.isDirty, project.fileName]).toEqual([
    false,
    true,
    'a.bvkp',
  ])
  expect(project.errorMessage).toContain('「b.bvkp」')
})
