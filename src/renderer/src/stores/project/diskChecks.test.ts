/*
 * Checks how an open project reacts when its file is changed, removed or damaged from outside. The
 * tests start with a clean project whose first cell reads 'first', alter the file through the page
 * and run the disk check by hand. The outcome is read from the cell, which shows whose version is
 * on the screen, and from the store's flags for a reported change or a postponed check.
 */
import { beforeEach, expect, it } from 'vitest'
import { useTemplateStore } from '../template/templateStore'
import { fileWith, openProjectPage, type ProjectPage } from './testing/openProjectPage'

let page: ProjectPage['page']
let project: ProjectPage['project']
let sheet: ProjectPage['sheet']
beforeEach(async () => {
  ;({ page, project, sheet } = await openProjectPage())
  await page.put('a.bvkp', fileWith('first'))
  await project.initialize()
  await project.openProject(page.path('a.bvkp'))
})

const cell = () => sheet.rows[0]?.cells[0]

it('a project without changes follows its file and keeps its template', async () => {
  const templates = useTemplateStore()
  templates.createTemplate('吊牌')
  templates.createTemplate('洗标')
  templates.setActiveTemplate(templates.templates[1]?.id ?? '')
  await project.save()
  const theirs = JSON.parse(await page.text('a.bvkp'))
  theirs.sheet.rows[0].cells = ['theirs']
  // Their version names the first template as active, while the second was active at the save, so
  // the two disagree.
  theirs.activeTemplateId = theirs.templates[0].id
  await page.put('a.bvkp', JSON.stringify(theirs))
  await project.checkDisk()
  expect([cell(), templates.activeTemplate?.name, project.isDirty]).toEqual([
    'theirs',
    '吊牌',
    false,
  ])
  expect([project.warnings, project.diskChanged]).toEqual([['文件已更新为最新版本'], null])
})

it('a changed project is told, until the user ignores that version', async () => {
  sheet.setCell(0, 0, 'ours')
  await page.put('a.bvkp', fileWith('theirs'))
  await project.checkDisk()
  expect([cell(), project.diskChanged]).toEqual(['ours', 'changed'])
  // Ignoring holds for the state that was reported. The same file stays quiet at the next check,
  // but its removal is a new state and is reported again.
  project.ignoreDiskChange()
  await project.checkDisk()
  expect(project.diskChanged).toBeNull()

  await page.remove('a.bvkp')
  await project.checkDisk()
  expect(project.diskChanged).toBe('missing')
  project.ignoreDiskChange()
  await project.checkDisk()
  expect(project.diskChanged).toBeNull()

  // This is the content that was ignored before, yet it is reported again, because the missing
  // file has been ignored since.
  await page.put('a.bvkp', fileWith('theirs'))
  await project.checkDisk()
  expect(project.diskChanged).toBe('changed')
  // Ignored or not, nobody's version is overwritten unasked.
  expect([await project.save(), project.diskConflict]).toEqual([false, 'changed'])
})

it('a version that cannot be read is tried once', async () => {
  await page.put('a.bvkp', '{')
  await project.checkDisk()
  expect([cell(), project.diskChanged, project.errorCode]).toEqual([
    'first',
    'changed',
    'FILE_CORRUPTED',
  ])
  // The flag turns true only if the file is read. The second check must leave it false and still
  // keep both the report and the error.
  let isReadAgain = false
  page.during('file:read', () => (isReadAgain = true))
  await project.checkDisk()
  expect([isReadAgain, project.diskChanged, project.errorCode]).toEqual([
    false,
    'changed',
    'FILE_CORRUPTED',
  ])
  // Once the file has its opened content again, the report and the error go away without any
  // answer from the user.
  await page.put('a.bvkp', fileWith('first'))
  await project.checkDisk()
  expect([cell(), project.diskChanged, project.errorCode]).toEqual(['first', null, null])
})

it('an edit during the reload wins', async () => {
  await page.put('a.bvkp', fileWith('theirs'))
  // The project is clean when the check begins, so the reload gets under way. The edit lands while
  // the file is being read, and what was read must then be dropped.
  page.during('file:read', () => sheet.setCell(0, 0, 'ours'))
  await project.checkDisk()
  expect([cell(), project.diskChanged]).toEqual(['ours', 'changed'])
})

it('a check that would disturb other work is put off', async () => {
  await page.put('a.bvkp', fileWith('theirs'))
  await project.checkDisk(() => true)
  expect([cell(), project.diskCheckPending]).toEqual(['first', true])
  let isPrinting = false
  // The block sets in while the digest is taken. Asking only at the beginning of the check would
  // let the reload through.
  page.during('file:digest', () => (isPrinting = true))
  await project.checkDisk(() => isPrinting)
  expect([cell(), project.diskCheckPending]).toEqual(['first', true])
  // With nothing in the way, a further check makes up for the postponed one and clears its mark.
  await project.checkDisk()
  expect([cell(), project.diskCheckPending]).toEqual(['theirs', false])
})

it('unsaved changes go when the user takes the version on the disk', async () => {
  sheet.setCell(0, 0, 'ours')
  // This backup holds the edit that is given up. It must not outlast the reload, so a.bvkp is the
  // only name left at the end.
  await project.autosaveNow()
  await page.put('a.bvkp', fileWith('theirs'))
  expect([await project.reloadDiskChange(), cell(), project.isDirty]).toEqual([
    true,
    'theirs',
    false,
  ])
  expect(await page.names()).toEqual(['a.bvkp'])
})
