import { describe, expect, it, vi } from 'vitest'
import { cdp, page, userEvent } from 'vitest/browser'
import type { LabelLayout } from '@/core/document/records'
import { useCommandStore } from '@/stores/commands/commandStore'
import type { CommandId } from '@/stores/commands/commandIds'
import { usePrintStore } from '@/stores/print/printStore'
import { useProjectStore } from '@/stores/project/projectStore'
import { useSettingsStore } from '@/stores/settings/settingsStore'
import { openSheet } from '@/stores/sheet/testing/openSheet'
import { useTemplateStore } from '@/stores/template/templateStore'
import { useStatusStore } from '@/stores/ui/statusStore'
import { byRole, mountComponent } from '@/testing/mountComponent'
// Translated here, and not within the time of the first test that opens them.
import './lock/TemplateLockDialog.vue'
import './manage/TemplateManageDialog.vue'
import './paper/PaperDialog.vue'
import TemplatesHost from './TemplatesHost.vue'

const field = (label: string) => page.getByRole('textbox', { name: new RegExp(`^${label}`) })
const button = (name: string) => page.getByRole('button', { name, exact: true })
const dialog = page.getByRole('dialog')

async function open(command: CommandId, layout: Partial<LabelLayout> = {}, names = ['吊牌']) {
  await page.viewport(1024, 700)
  const setSetting = vi.fn(async () => {})
  vi.stubGlobal('api', {
    store: { get: async () => undefined, set: setSetting },
    log: { write: async () => {} },
  })
  openSheet(['款号'])
  const project = useProjectStore()
  const store = useTemplateStore()
  const label = { ...project.label, ...layout }
  store.setTemplates(
    names.map((name) => ({ ...store.templates[0]!, id: name, name, label })),
    '',
  )
  mountComponent(TemplatesHost)
  useCommandStore().run(command)
  await expect.element(dialog).toBeVisible()
  return { project, store, setSetting, notice: () => useStatusStore().sheetNotice }
}

describe('the paper dialog', () => {
  it('repairs a stored layout, and keeps one that is too wide from being saved', async () => {
    await open('paperSettings', { width: 120, cols: 2.6, gap: 99, rowGap: NaN })
    await expect.element(field('横向个数')).toHaveValue('3')
    await expect.element(field('纵向间距')).toHaveValue('50.0')
    await expect.element(page.getByRole('alert')).toHaveTextContent('标签宽不能超过 104 毫米')
    await expect.element(button('保存')).toBeDisabled()
  })

  it('counts the left margin into the row', async () => {
    await open('paperSettings', { width: 33, cols: 3 })
    await expect.element(button('保存')).toBeEnabled()
    await field('左边距').fill('2')
    await expect
      .element(page.getByRole('alert'))
      .toHaveTextContent('一行放 3 个总宽度是 105.0 毫米')
    await expect.element(byRole('paper-sketch')).toHaveTextContent('104 mm 上限')
  })

  it('asks before it saves another size, which is one undo step', async () => {
    const { project, store, notice } = await open('paperSettings')
    await field('标签高').fill('30.126')
    await page.getByRole('radio', { name: '横向' }).click()
    await button('保存').click()
    expect(project.label.height).toBe(100)
    await button('继续保存').click()
    expect(project.label).toMatchObject({ height: 30.13, orientation: 'landscape' })
    expect(notice()).toBe('标签与纸张设置已保存')
    expect([store.undo(), store.canUndo]).toEqual([true, false])
  })

  it('counts an unchanged layout as saved, without a step', async () => {
    const { store, notice } = await open('paperSettings')
    await button('保存').click()
    expect([notice(), store.canUndo]).toEqual(['标签与纸张设置已保存', false])
  })

  it.each(['locked', 'read-only'])('stays open and says why on a %s template', async (kind) => {
    const { project, store, notice } = await open('paperSettings')
    if (kind === 'locked') await store.lockTemplate(store.activeTemplateId, '密')
    else store.setReadOnly(true)
    await field('纵向个数').fill('2')
    await button('保存').click()
    await expect.element(page.getByRole('alert')).toHaveTextContent('模板已锁定，不能修改。')
    expect([project.label.rows, notice()]).toEqual([1, ''])
  })

  it('says that a command printer ignores rows', async () => {
    await open('paperSettings', { rows: 2 })
    await expect.element(dialog).not.toHaveTextContent('卷纸按行出纸')
    await useSettingsStore().setPrintMethod('zpl')
    await expect.element(dialog).toHaveTextContent('卷纸按行出纸')
  })

  it('saves, refuses and deletes presets', async () => {
    const { setSetting } = await open('paperSettings', { width: 60 })
    const presets = useSettingsStore()
    async function saveAs(name: string, expected: string) {
      await button('存为预设').click()
      await userEvent.keyboard(`${name}{Enter}`)
      await expect.element(dialog).toHaveTextContent(expected)
    }
    await saveAs(' ', '预设名不能是空的。')
    await saveAs(' A ', '已存为预设「A」')
    await saveAs('A', '已经有一个叫「A」的预设了')
    setSetting.mockRejectedValueOnce(new Error('disk full'))
    await saveAs('B', '预设没能存下来')
    expect(presets.labelPresets).toEqual([{ name: 'A', width: 60, height: 100 }])

    await field('标签宽').fill('105')
    await expect.element(byRole('paper-preset')).toHaveTextContent('当前尺寸（未存为预设）')
    await saveAs('C', '标签宽不能超过')
    await expect.element(dialog).not.toHaveTextContent('预设名不能是空的。')

    await userEvent.click(byRole('paper-preset'))
    await page.getByText('A（60 × 100 mm）').click()
    await expect.element(field('标签宽')).toHaveValue('60.0')
    await button('删除预设').click()
    await expect.element(dialog).toHaveTextContent('已删除预设「A」')
    expect(presets.labelPresets).toEqual([])
  })

  it('saves a preset whose name was typed and not confirmed, or says why not', async () => {
    const { project, notice } = await open('paperSettings')
    const presets = useSettingsStore()
    await presets.saveLabelPreset('A', 45, 100)
    await button('存为预设').click()
    await userEvent.keyboard('A')
    await field('标签高').fill('60')
    await userEvent.click(byRole('paper-save'))
    await userEvent.click(byRole('paper-accept'))
    await expect.element(dialog).toHaveTextContent('已经有一个叫「A」的预设了')
    expect(project.label.height).toBe(100)

    await page.getByPlaceholder('给这个尺寸起个名字').fill('B')
    await userEvent.click(byRole('paper-accept'))
    await expect.poll(notice).toBe('标签与纸张设置已保存')
    expect(project.label.height).toBe(60)
    expect(presets.labelPresets[1]).toEqual({ name: 'B', width: 45, height: 60 })
  })
})

describe('the template dialog', () => {
  it('renames only to another name, and not with the Enter of an input method', async () => {
    const { store } = await open('renameTemplate')
    await field('模板名称').fill(' 吊牌 ')
    await expect.element(button('保存名称')).toBeDisabled()
    await field('模板名称').fill('新')
    await cdp().send('Input.imeSetComposition', { text: 'pai', selectionStart: 3, selectionEnd: 3 })
    const composingEnter = { key: 'Enter', code: 'Enter', windowsVirtualKeyCode: 229 }
    await cdp().send('Input.dispatchKeyEvent', { type: 'rawKeyDown', ...composingEnter })
    await cdp().send('Input.insertText', { text: 'pai' })
    expect(store.activeTemplate?.name).toBe('吊牌')
    await userEvent.keyboard('{Enter}')
    expect(store.activeTemplate?.name).toBe('新pai')
  })

  it('resizes while a row still fits the printer', async () => {
    const { project, notice } = await open('resizeTemplate', { width: 30, cols: 3 })
    await expect.element(button('修改尺寸')).toBeDisabled()
    await field('标签宽度').fill('35')
    await expect
      .element(page.getByRole('alert'))
      .toHaveTextContent('一行放 3 个总宽度是 109.0 毫米')
    await expect.element(button('修改尺寸')).toBeDisabled()
    await field('标签宽度').fill('30.04')
    await button('修改尺寸').click()
    expect(project.label).toMatchObject({ width: 30.04, cols: 3 })
    expect(notice()).toBe('模板尺寸已改为 30.04 × 100 毫米，可以在「模板设计」里撤销。')
  })

  it('deletes one of those chosen to print, and the others still do', async () => {
    const { store } = await open('deleteTemplate', {}, ['吊牌', '通用', '合格证', '洗唛'])
    const print = usePrintStore()
    print.setSelectedTemplateIds(['吊牌', '合格证', '洗唛'])
    const printed = () => print.selectedTemplates.map(({ name }) => name).join()
    await button('删除模板').click()
    expect(printed()).toBe('合格证,洗唛')
    store.undo()
    expect(printed()).toBe('吊牌,合格证,洗唛')
    store.redo()
    expect(printed()).toBe('合格证,洗唛')
  })

  it('hands over to the paper dialog, with the size that was typed', async () => {
    await open('resizeTemplate')
    await field('标签宽度').fill('35')
    await button('排布与边距…').click()
    await expect.element(dialog).toHaveAccessibleName('标签与纸张设置')
    await expect.element(field('标签宽')).toHaveValue('35.0')
  })
})

it('locks only with the same password twice', async () => {
  const { notice } = await open('templateLock')
  await userEvent.keyboard('a{Tab}b{Enter}')
  await expect.element(dialog).toHaveTextContent('两次输入的密码不一样。')
  await expect.element(button('锁定')).toBeDisabled()
  await userEvent.keyboard('{Backspace}a{Enter}')
  await expect.poll(notice, { timeout: 10_000 }).toBe('已锁定模板「吊牌」')
})
