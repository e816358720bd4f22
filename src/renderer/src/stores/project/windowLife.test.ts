import { rename, symlink } from 'node:fs/promises'
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { createEmptyProject } from '@/core/document/fillDefaults'
import { createTemplateFile, serializeTemplateFile } from '@/core/document/templateFile'
import { openPage } from '@main/services/testing/openPage'
import { useSheetStore } from '../sheet/sheetStore'
import { sheetOf } from '../sheet/testing/openSheet'
import { useUiStore } from '../ui/uiStore'
import { useProjectStore } from './projectStore'
import { fileWith } from './testing/openProjectPage'

let page: Awaited<ReturnType<typeof openPage>>
let project: ReturnType<typeof useProjectStore>
let sheet: ReturnType<typeof useSheetStore>
beforeEach(async () => {
  page = await openPage()
  loadPage()
  return () => {
    project.dispose()
    page.end()
  }
})

function loadPage() {
  setActivePinia(createPinia())
  project = useProjectStore()
  sheet = useSheetStore()
}

/** What was not saved or backed up is gone. */
function crash() {
  project.dispose()
  page.crash()
  loadPage()
}

const RECOVER = '发现较新的自动保存备份，是否恢复？'
const SAVE = '工程已修改，是否保存后继续？'
/** Of a.bvkp; it names the program, too. */
const BACKUP = expect.stringMatching(/^\.a\.bvkp\.\w+\.autosave$/)
const cell = () => sheet.rows[0]?.cells[0]
const launchWith = (path: string) =>
  page.openRequests.queueAssociatedOpenRequest({ path, startEmpty: false })

function templateFile(): string {
  const { label, templates } = createEmptyProject()
  const [template] = templates
  if (!template) throw new Error('An empty project has a template')
  return serializeTemplateFile(createTemplateFile(template, label, '1.0.0'))
}

async function workOn(name: string, ...edits: string[]) {
  await page.put(name, fileWith('saved'))
  await project.initialize()
  await project.openProject(page.path(name))
  for (const edit of edits) sheet.setCell(0, 0, edit)
}

describe('after a crash', () => {
  it('the backup of the last file is offered, and the file itself stays untouched', async () => {
    await workOn('a.bvkp', 'edited')
    expect(await project.autosaveNow()).toBe(true)
    sheet.setCell(0, 0, 'lost')
    crash()
    page.press('恢复')
    await project.initialize()
    expect(page.questions).toEqual([RECOVER])
    expect([cell(), project.isDirty, project.fileName]).toEqual(['edited', true, 'a.bvkp'])
    expect(await page.text('a.bvkp')).toBe(fileWith('saved'))
    expect(page.window.title).toContain('a.bvkp *')

    // The window is guarded at once, before anything was clicked.
    page.window.close()
    await expect.poll(() => page.questions).toEqual([RECOVER, SAVE])
    expect(page.window.isDestroyed()).toBe(false)
  })

  it('a backup that nobody wants is gone', async () => {
    await workOn('a.bvkp', 'edited')
    await project.autosaveNow()
    crash()
    page.press('放弃')
    await project.initialize()
    expect([cell(), project.isDirty, await page.names()]).toEqual(['saved', false, ['a.bvkp']])
  })

  it('the backup is offered although its file is gone', async () => {
    await workOn('a.bvkp', 'edited')
    await project.autosaveNow()
    await page.remove('a.bvkp')
    crash()
    page.press('恢复')
    await project.initialize()
    expect([cell(), project.isDirty, project.fileName]).toEqual(['edited', true, 'a.bvkp'])
    expect([await project.save(), await page.names()]).toEqual([true, ['a.bvkp']])
  })

  it('the backup is offered although its file has no digest', async () => {
    await workOn('a.bvkp', 'edited')
    await project.autosaveNow()
    crash()
    await rename(page.path('a.bvkp'), page.path('b.bvkp'))
    await symlink(page.path('b.bvkp'), page.path('a.bvkp'))
    page.press('恢复')
    await project.initialize()
    expect([cell(), project.isDirty, project.errorCode]).toEqual(['edited', true, null])
  })

  it.each([2000, 2050])(
    'recovered work is not saved over what a colleague saved in %i',
    async (year) => {
      await workOn('a.bvkp', 'edited')
      await project.autosaveNow()
      const meta = {
        name: '',
        createdAt: '',
        appVersion: '',
        updatedAt: `${year}-01-01T00:00:00.000Z`,
      }
      await page.put('a.bvkp', fileWith('of a colleague', { meta }))
      crash()
      page.press('恢复')
      await project.initialize()
      expect([cell(), await project.save(), project.diskConflict]).toEqual([
        'edited',
        false,
        'changed',
      ])
      await project.resolveDiskConflict('overwrite')
      expect(await page.text('a.bvkp')).not.toContain('basedOn')
    },
  )

  it('a template that goes into a file which the start has missed finds the work in it', async () => {
    await workOn('a.bvkp', 'edited')
    await project.autosaveNow()
    crash()
    await rename(page.path(''), `${page.path('')} away`)
    await project.initialize()
    expect([project.filePath, page.questions]).toEqual([null, []])

    await rename(`${page.path('')} away`, page.path(''))
    await page.put('b.bvkt', templateFile())
    page.press('恢复')
    await project.openProject(page.path('b.bvkt'))
    expect([cell(), project.templates.length, project.isDirty]).toEqual(['edited', 2, true])
  })

  it('work that was never saved is offered in place of a damaged file', async () => {
    await project.initialize()
    sheet.setSheet(sheetOf(['货号'], [['never saved']]))
    await project.autosaveNow()
    crash()
    await page.put('a.bvkp', '{')
    await page.put('.a.bvkp.autosave', fileWith('declined'))
    launchWith(page.path('a.bvkp'))
    page.press('放弃')
    page.during('autosave:clear', () => page.press('恢复'))
    await project.initialize()
    expect([cell(), project.isDirty, project.filePath]).toEqual(['never saved', true, null])
    expect(project.errorCode).toBe('FILE_CORRUPTED')
  })

  it('a save makes the backups before it old', async () => {
    await workOn('a.bvkp', 'edited')
    await project.autosaveNow()
    await project.save()
    crash()
    await project.initialize()
    expect([cell(), page.questions]).toEqual(['edited', []])
  })

  it('work that was never saved is offered before the file named at launch opens', async () => {
    await project.initialize()
    sheet.setSheet(sheetOf(['货号'], [['never saved']]))
    await project.autosaveNow()
    crash()
    await page.put('b.bvkp', fileWith('named'))
    launchWith(page.path('b.bvkp'))
    page.press('恢复', '取消')
    await project.initialize()
    expect(page.questions).toEqual([RECOVER, SAVE])
    expect([cell(), project.filePath]).toEqual(['never saved', null])
  })

  it('a missing file leads to the work that was never saved', async () => {
    await project.initialize()
    sheet.setSheet(sheetOf(['货号'], [['never saved']]))
    await project.autosaveNow()
    crash()
    page.openRequests.queueAssociatedOpenRequest({ path: null, startEmpty: true })
    page.press('恢复')
    await project.initialize()
    expect([cell(), project.isDirty]).toEqual(['never saved', true])
  })
})

describe('a start', () => {
  it('opens the last file in the mode it was left in', async () => {
    await workOn('a.bvkp')
    crash()
    useUiStore().setMode('design')
    useUiStore().setMode('control')
    await project.initialize()
    expect([cell(), useUiStore().mode]).toEqual(['saved', 'control'])
  })

  it('opens a named file, which an empty template sends to designing', async () => {
    await workOn('a.bvkp')
    crash()
    await page.put('b.bvkp', fileWith('named'))
    launchWith(page.path('b.bvkp'))
    await project.initialize()
    expect([cell(), useUiStore().mode]).toEqual(['named', 'design'])
  })

  it('opens a named file while the settings cannot be read', async () => {
    await page.put('a.bvkp', fileWith('named'))
    launchWith(page.path('a.bvkp'))
    page.settings.get = () => {
      throw new Error('EBUSY')
    }
    await project.initialize()
    expect(cell()).toBe('named')
  })

  it('puts a named template into the last file', async () => {
    await workOn('a.bvkp')
    crash()
    await page.put('b.bvkt', templateFile())
    launchWith(page.path('b.bvkt'))
    await project.initialize()
    expect([cell(), project.templates.length, project.isDirty]).toEqual(['saved', 2, true])
  })

  it.each([
    { name: 'gone', harm: () => page.remove('a.bvkp'), code: 'FILE_NOT_FOUND' },
    { name: 'damaged', harm: () => page.put('a.bvkp', '{'), code: 'FILE_CORRUPTED' },
  ])('whose last file is $name is empty and says so', async ({ harm, code }) => {
    await workOn('a.bvkp')
    await harm()
    crash()
    await project.initialize()
    expect([project.filePath, project.errorCode, project.initialized]).toEqual([null, code, true])
    expect(project.errorMessage).toContain('a.bvkp')
  })
})

describe('a close', () => {
  it.each([
    { button: '不保存', isClosed: true, cellInFile: 'saved', names: ['a.bvkp'] },
    { button: '保存', isClosed: true, cellInFile: 'edited', names: ['a.bvkp'] },
    { button: '取消', isClosed: false, cellInFile: 'saved', names: [BACKUP, 'a.bvkp'] },
  ])('answered with $button', async ({ button, isClosed, cellInFile, names }) => {
    await workOn('a.bvkp', 'edited')
    page.press(button)
    expect([await project.requestClose(), page.window.isDestroyed()]).toEqual([isClosed, isClosed])
    // The question has had it written: its user may go home without an answer.
    await expect.poll(page.names).toEqual(names)
    expect(JSON.parse(await page.text('a.bvkp')).sheet.rows[0].cells).toEqual([cellInFile])
  })
})

it('a close gives way to a file that the user opens meanwhile', async () => {
  await workOn('a.bvkp')
  await page.put('b.bvkp', fileWith('b'))
  page.during('autosave:clear', () => launchWith(page.path('b.bvkp')))
  expect([await project.requestClose(), page.window.isDestroyed()]).toEqual([false, false])
  await expect.poll(() => [cell(), project.busy]).toEqual(['b', false])
})

it('a close during a save waits for it, also when asked twice', async () => {
  await workOn('a.bvkp', 'edited')
  const saving = project.save()
  const closings = [project.requestClose(), project.requestClose()]
  expect(await Promise.all([saving, ...closings])).toEqual([true, true, true])
  expect([page.questions, page.window.isDestroyed()]).toEqual([[], true])
})

describe('the autosave', () => {
  it('behind another window takes up the last edit, once', async () => {
    const backup = async () => {
      await project.backUpBehind()
      const answer = await api.autosave.read(project.filePath)
      return answer.ok && answer.data
    }
    await workOn('a.bvkp', 'edited')
    const first = await backup()
    expect([first, await backup()]).toEqual([expect.stringContaining('edited'), first])
    sheet.setCell(0, 0, 'edited again')
    expect(await backup()).toContain('edited again')
  })

  it.each([
    { stored: 10_000, everyMs: 60_000 },
    { stored: 3_600_000, everyMs: 1_800_000 },
    { stored: '90000', everyMs: 180_000 },
  ])('set to $stored runs every $everyMs ms', async ({ stored, everyMs }) => {
    page.settings.set('preferences.autosaveIntervalMs', stored)
    vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
    try {
      await workOn('a.bvkp', 'edited')
      vi.advanceTimersByTime(everyMs - 1)
      expect(await page.names()).toEqual(['a.bvkp'])
      vi.advanceTimersByTime(1)
      await expect.poll(page.names).toEqual([BACKUP, 'a.bvkp'])
      expect(project.isDirty).toBe(true)
    } finally {
      vi.useRealTimers()
    }
  })
})
