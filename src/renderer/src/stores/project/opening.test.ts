import { beforeEach, describe, expect, it } from 'vitest'
import { effectScope } from 'vue'
import { createEmptyProject } from '@/core/document/fillDefaults'
import type { Project } from '@/core/document/records'
import { createTemplateFile, serializeTemplateFile } from '@/core/document/templateFile'
import { projectText, savedText } from '@main/services/testing/fileDesk'
import { useCommandStore } from '../commands/commandStore'
import { sheetOf } from '../sheet/testing/openSheet'
import { useTemplateStore } from '../template/templateStore'
import { useBindingCheck } from '../template/useBindingCheck'
import { useUiStore } from '../ui/uiStore'
import { fileWith, openProjectPage, type ProjectPage } from './testing/openProjectPage'

let page: ProjectPage['page']
let project: ProjectPage['project']
let sheet: ProjectPage['sheet']
beforeEach(async () => {
  ;({ page, project, sheet } = await openProjectPage())
  await project.initialize()
})

const cell = () => sheet.rows[0]?.cells[0]

/** A template with one field bound to the column of that name, said to stand under that key. */
function boundTo(columnName: string, columnKey: string): Pick<Project, 'templates'> {
  const templates = useTemplateStore()
  const empty = createEmptyProject()
  templates.setTemplates(empty.templates, empty.activeTemplateId)
  templates.addElement('field', 1, 1, { columnBinding: { columnKey, columnName } })
  return { templates: JSON.parse(JSON.stringify(templates.templates)) }
}

describe('opening a file', () => {
  it('asks about unsaved changes first', async () => {
    await page.put('a.bvkp', fileWith('a'))
    await page.put('b.bvkp', fileWith('b'))
    await project.openProject(page.path('a.bvkp'))
    sheet.setCell(0, 0, 'a2')
    expect([await project.openProject(page.path('b.bvkp')), cell()]).toEqual([false, 'a2'])
    page.press('保存')
    expect([await project.openProject(page.path('b.bvkp')), cell()]).toEqual([true, 'b'])
    expect(await page.text('a.bvkp')).toContain('a2')
    expect(project.recentFiles).toEqual([page.path('b.bvkp'), page.path('a.bvkp')])
  })

  it('that cannot be read leaves everything in place, the backup too', async () => {
    await page.put('a.bvkp', fileWith('a'))
    await page.put('b.bvkp', '{')
    await project.openProject(page.path('a.bvkp'))
    sheet.setCell(0, 0, 'a2')
    await project.autosaveNow()
    page.press('不保存')
    expect(await project.openProject(page.path('b.bvkp'))).toBe(false)
    expect([cell(), project.isDirty, project.errorCode]).toEqual(['a2', true, 'FILE_CORRUPTED'])
    expect(project.errorMessage).toContain('「b.bvkp」')
    expect((await api.autosave.read(project.filePath)).ok).toBe(true)
  })

  it('gives way to an edit that is made meanwhile, and says so', async () => {
    await page.put('a.bvkp', fileWith('a'))
    await project.openProject(page.path('a.bvkp'))
    for (const channel of ['file:read', 'autosave:clear', 'autosave:check'] as const) {
      const name = `${channel.replace(':', ' ')}.bvkp`
      await page.put(name, fileWith('b'))
      project.clearDirty()
      page.during(channel, () => sheet.setCell(0, 0, channel))
      expect([await project.openProject(page.path(name)), cell()]).toEqual([false, channel])
      expect(project.warnings.at(-1)).toContain(`没有打开「${name}」`)
    }
  })

  it('offers newer work that a crash left beside it', async () => {
    await page.put('a.bvkp', fileWith('a'))
    await api.autosave.write(page.path('a.bvkp'), fileWith('newer', savedAt(2050)))
    page.press('恢复')
    await project.openProject(page.path('a.bvkp'))
    expect([cell(), project.isDirty]).toEqual(['newer', true])
    expect([await project.save(), project.diskConflict]).toEqual([true, null])
  })

  it.each([
    { name: 'damaged', text: '{' },
    { name: 'gone', text: null },
  ])('that is $name offers the backup beside it', async ({ text }) => {
    const path = page.path('a.bvkp')
    if (text !== null) await page.put('a.bvkp', text)
    await api.autosave.write(path, fileWith('unsaved'))
    page.press('放弃')
    expect([await project.openProject(path), project.filePath]).toEqual([false, null])
    await api.autosave.write(path, fileWith('unsaved'))
    page.press('恢复')
    expect(await project.openProject(path)).toBe(true)
    expect([cell(), project.isDirty, project.errorCode]).toEqual(['unsaved', true, null])
    expect([await project.save(), await page.text('a.bvkp')]).toEqual([
      true,
      expect.stringContaining('unsaved'),
    ])
  })

  it('binds its fields as a fresh program does, and that is no change', async () => {
    const scope = effectScope()
    const templates = useTemplateStore()
    scope.run(() =>
      useBindingCheck({
        elements: () => templates.activeTemplate?.elements ?? [],
        columns: () => sheet.columns,
      }),
    )
    const bound = boundTo('颜色', 'B')
    sheet.setSheet(sheetOf(['颜色', '货号'], []))
    const renamed = { sheet: sheetOf(['货号', '色号'], [['1', '红']]) }
    await page.put('a.bvkp', savedText(projectText({ ...bound, ...renamed })))
    page.press('不保存')
    await project.openProject(page.path('a.bvkp'))
    expect([templates.activeTemplate?.elements, project.isDirty]).toMatchObject([
      [{ source: { columnKey: 'B', columnName: '颜色' } }],
      false,
    ])
    scope.stop()
  })

  it.each([
    { name: 'with elements is for printing', elements: 1, mode: 'control' },
    { name: 'without elements wants designing', elements: 0, mode: 'design' },
  ])('$name', async ({ elements, mode }) => {
    const ui = useUiStore()
    ui.setMode(mode === 'design' ? 'control' : 'design')
    const content = elements ? boundTo('货号', 'A') : {}
    await page.put('a.bvkp', fileWith('1', content))
    project.clearDirty()
    await project.openProject(page.path('a.bvkp'))
    expect(ui.mode).toBe(mode)
  })

  it('received from nobody is refused, a pointer to shared content is not saved over', async () => {
    await page.put('theirs.bvkp', fileWith('1', { receivedSharedDesktop: true }))
    expect(await project.openProject(page.path('theirs.bvkp'))).toBe(false)
    expect(project.errorCode).toBe('FILE_IO_ERROR')

    const id = '00000000-0000-4000-8000-000000000001'
    const sharedLink = {
      version: 1,
      teamId: id,
      distributionId: id,
      linkedAt: '2025-01-02T03:04:05Z',
    }
    await page.put('pointer.bvkp', fileWith('1', { sharedLink }))
    await project.openProject(page.path('pointer.bvkp'))
    expect([sheet.totalRows, project.isDirty, await project.save()]).toEqual([0, false, false])
    expect(project.lastSaveIssue).toBe('「pointer.bvkp」现在不能保存。')
  })
})

const savedAt = (year: number) => ({
  meta: { name: '', createdAt: '', appVersion: '', updatedAt: `${year}-01-01T00:00:00.000Z` },
})

describe('a new project', () => {
  it('has the chosen size and is what the next start begins with', async () => {
    await page.put('a.bvkp', fileWith('a'))
    await project.openProject(page.path('a.bvkp'))
    expect(await project.newProject(60, 40)).toBe(true)
    expect([project.label.width, project.label.height, project.filePath]).toEqual([60, 40, null])
    expect(page.settings.get('lastOpenedFile')).toBeNull()
  })

  it('does not take the place of unsaved work from before a crash', async () => {
    await page.put('a.bvkp', fileWith('a'))
    await project.openProject(page.path('a.bvkp'))
    await api.autosave.write(null, fileWith('never saved'))
    page.press('恢复')
    await project.newProject()
    expect([cell(), project.isDirty, project.filePath]).toEqual(['never saved', true, null])
  })
})

describe('opening a template file', () => {
  const templateText = (widthMm?: number) => {
    const { templates, label } = createEmptyProject(widthMm)
    const [template] = templates
    if (!template) throw new Error('An empty project has a template')
    return serializeTemplateFile(createTemplateFile({ ...template, name: '吊牌' }, label, '1.0.0'))
  }

  beforeEach(async () => {
    await page.put('a.bvkp', fileWith('on the disk', boundTo('货号', 'A')))
    project.clearDirty()
    await project.openProject(page.path('a.bvkp'))
    sheet.setCell(0, 0, 'discarded')
    page.press('不保存')
  })

  it('adds it to the last opened project as that lies on the disk, and shows it', async () => {
    const ui = useUiStore()
    // As the main window offers it.
    useCommandStore().add({ modeDesign: { run: () => ui.setMode('design') } })
    await page.put('吊牌.bvkt', templateText())
    expect(await project.openProject(page.path('吊牌.bvkt'))).toBe(true)
    expect([cell(), project.isDirty, project.fileName, ui.mode]).toEqual([
      'on the disk',
      true,
      'a.bvkp',
      'design',
    ])
    expect(project.templates.map(({ name }) => name)).toEqual(['空白模板', '吊牌'])
    expect(project.warnings).toEqual(['已导入模板：吊牌'])
  })

  it('of another size asks whose size holds', async () => {
    await page.put('吊牌.bvkt', templateText(60))
    page.press('不保存', '同时改用模板的标签尺寸')
    await project.openProject(page.path('吊牌.bvkt'))
    expect(project.label.width).toBe(60)
  })

  it('says so and changes nothing while templates are read-only', async () => {
    await page.put('吊牌.bvkt', templateText())
    useTemplateStore().setReadOnly(true)
    expect(await project.openProject(page.path('吊牌.bvkt'))).toBe(false)
    expect(cell()).toBe('discarded')
    expect(project.warnings).toEqual([expect.stringContaining('没有打开模板「吊牌.bvkt」')])
  })
})
