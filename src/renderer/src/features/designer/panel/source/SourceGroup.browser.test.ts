import { beforeAll, describe, expect, it } from 'vitest'
import { cdp, page, userEvent } from 'vitest/browser'
import { h, nextTick, shallowRef } from 'vue'
import { loadLabelTools } from '@/core/rendering/labelTools'
import { useUiStore } from '@/stores/ui/uiStore'
import { byRole } from '@/testing/mountComponent'
import PropertyPanel from '../PropertyPanel.vue'
import { button, choose, field, list, openPanel, showTab, toggle } from '../testing/openPanel'
import type { ElementSketch } from '../testing/openPanel'
import SourceGroup from './SourceGroup.vue'

beforeAll(loadLabelTools)

const openSource = (...sketches: ElementSketch[]) => openPanel(sketches, SourceGroup)
const fixed = (value: string) => ({ type: 'text', source: { mode: 'static', value } }) as const
const compose = (text: string) =>
  cdp().send('Input.imeSetComposition', { text, selectionStart: 1, selectionEnd: 1 })

it('brings the text and the column back when the kind goes back', async () => {
  const { first } = openSource(fixed('棉'))
  await toggle('绑定数据列').click()
  await choose('数据列', 'B 列 · 条码')
  await toggle('固定文字').click()
  expect(first()?.source).toMatchObject({ mode: 'static', value: '棉' })
  await toggle('绑定数据列').click()
  expect(first()?.source).toMatchObject({ mode: 'column', columnKey: 'B', columnName: '条码' })
})

it('shows the affixes that a fixed text has from its column', async () => {
  const source = { mode: 'column', columnKey: 'A', columnName: '款号', prefix: '￥' } as const
  const { first } = openSource({ type: 'text', source })
  await toggle('固定文字').click()
  await expect.element(field('前缀')).toHaveValue('￥')
  await field('前缀').fill('')
  expect(first()?.source).toMatchObject({ mode: 'static', prefix: '' })
})

describe.each([
  { label: '内容', key: 'value', source: { mode: 'static' } },
  { label: '前缀', key: 'prefix', source: { mode: 'column', columnKey: '', columnName: '' } },
  { label: '前缀', key: 'prefix', source: { mode: 'batch', value: '' } },
] as const)('what an input method composes in $label of $source.mode', ({ label, key, source }) => {
  const holding = (text: string) => ({ type: 'text', source: { ...source, [key]: text } }) as const

  it('is written only when it is done, in one step', async () => {
    const { first, undoSteps } = openSource(holding(''))
    await field(label).click()
    await compose('mian')
    expect(first()?.source).toMatchObject({ [key]: '' })
    await cdp().send('Input.insertText', { text: '棉' })
    expect(first()?.source).toMatchObject({ [key]: '棉' })
    expect(undoSteps()).toBe(1)
  })

  it('never goes into the element that is selected next', async () => {
    const { store, elements } = openSource(holding(''), holding('麻'))
    store.setSelection(['e0'])
    await field(label).click()
    await compose('mian')
    store.setSelection(['e1'])
    await nextTick()
    await page.getByRole('heading').first().click()
    expect(elements().map((element) => element.source)).toMatchObject([
      { [key]: 'mian' },
      { [key]: '麻' },
    ])
  })
})

it.each([
  { columnKey: 'A', columnName: '款号', shown: 'A 列 · 款号', hints: [] },
  { columnKey: 'B', columnName: '尺码', shown: 'B 列 · 条码', hints: ['当前按列标 B 取值'] },
  { columnKey: 'C', columnName: '尺码', shown: 'C 列 · 尺码（已丢失）', hints: ['也没有 C 列'] },
  { columnKey: '', columnName: '尺码', shown: '未绑定', hints: ['找不到「尺码」。'] },
  { columnKey: '', columnName: '', shown: '未绑定', hints: [] },
])('shows the binding $columnKey $columnName', async ({ shown, hints, ...binding }) => {
  const { notes } = openSource({ type: 'field', source: { mode: 'column', ...binding } })
  await expect.element(list('数据列')).toHaveTextContent(shown)
  expect(await notes()).toEqual(hints.map((hint) => expect.stringContaining(hint)))
})

it.each([
  { mode: 'column', label: '数据列', option: 'B 列 · 条码' },
  { mode: 'price', label: '价格列', option: 'B · 条码' },
] as const)(
  'lets the user confirm the column of a $mode that was found by its letter',
  async ({ mode, label, option }) => {
    const format = { decimals: 2, thousandsSeparator: false }
    const source = { mode, columnKey: 'B', columnName: '尺码', ...format }
    const { notes } = openSource({ type: 'field', source })
    expect(await notes()).toEqual([expect.stringContaining('当前按列标 B 取值')])
    await choose(label, option)
    expect(await notes()).toEqual([])
  },
)

it('opens on the column list when asked, also a second time', async () => {
  const panel = shallowRef<InstanceType<typeof PropertyPanel>>()
  openPanel([{ type: 'field' }], () => h(PropertyPanel, { ref: panel }))
  await showTab('图层')
  for (let round = 0; round < 2; round++) {
    await panel.value?.showDataSource()
    await expect
      .poll(() => byRole('source-column').matches('.is-highlighted > :focus-within'))
      .toBe(true)
    await field('前缀').click()
    expect(document.querySelector('.is-highlighted')).toBeNull()
  }
})

it('says how wide a barcode of fixed modules gets', async () => {
  const { text, notes } = openSource({
    ...fixed('690123456789'),
    type: 'barcode',
    barcode: { fit: 'module', moduleWidth: 1 },
  })
  expect(text()).toContain('条码实际宽度 16.6 mm')
  expect(text()).not.toContain('变量')
  expect(await notes()).toEqual([
    expect.stringContaining('需要 16.6 mm，超出了元素框的 10.0 mm'),
    expect.stringContaining('模块宽 1 点'),
  ])
})

describe('variables', () => {
  async function openVariable(modeName: string) {
    const panel = openSource({ type: 'text', source: { prefix: 'P-' } })
    await toggle('变量').click()
    if (modeName !== '流水号') await choose('变量类型', modeName)
    const mapping = () => {
      const source = panel.first()?.source
      return source?.mode === 'lookup' ? Object.entries(source.mapping) : null
    }
    return { ...panel, mapping }
  }

  function paste(text: string) {
    const clipboardData = new DataTransfer()
    clipboardData.setData('text/plain', text)
    field('粘贴').element().dispatchEvent(new ClipboardEvent('paste', { clipboardData }))
  }

  it.each([
    { mode: '流水号', label: '起始值', typed: '', written: { start: 0 } },
    { mode: '流水号', label: '步长', typed: '0.125', written: { step: 0.125 } },
    { mode: '流水号', label: '步长', typed: 'x', written: { step: 1 } },
    { mode: '流水号', label: '补零位数', typed: '40', written: { padLength: 32 } },
    { mode: '日期', label: '偏移天数', typed: '-1.5', written: { offsetDays: -1, prefix: 'P-' } },
    { mode: '价格', label: '小数位数', typed: '25', written: { decimals: 20, columnKey: 'A' } },
  ])('$label takes "$typed" as $written', async ({ mode, label, typed, written }) => {
    const { first } = await openVariable(mode)
    await field(label).fill(typed)
    expect(first()?.source).toMatchObject(written)
  })

  it('joins texts and columns, each edit in a step of its own', async () => {
    const { undoSteps } = await openVariable('组合文本')
    await field('文字').click()
    await userEvent.keyboard('NO')
    await button('增加数据列').click()
    await expect.element(byRole('variable-preview')).toHaveTextContent('P-NO001')
    await button('删除').first().click()
    await expect.element(byRole('variable-preview')).toHaveTextContent('P-001')
    expect(undoSteps()).toBe(6)
  })

  it('shows the number of the current row', async () => {
    await openVariable('流水号')
    useUiStore().sheetCurrentRow = 1
    await expect.element(byRole('variable-preview')).toHaveTextContent('P-0002')
  })

  it('leaves no step for a composition that was given up', async () => {
    const { undoSteps } = await openVariable('流水号')
    await field('前缀').click()
    await compose('mian')
    await cdp().send('Input.imeSetComposition', { text: '', selectionStart: 0, selectionEnd: 0 })
    await expect.element(field('前缀')).toHaveValue('P-')
    expect(undoSteps()).toBe(1)
  })

  it('takes two pasted columns, and any text as an original', async () => {
    const { mapping } = await openVariable('对照表')
    paste('__proto__\t原\r\n001\t甲\t多余\r5\n3\t丙\n001\t"乙 5""\r\n涤纶"\r\n')
    expect(mapping()).toEqual([
      ['3', '丙'],
      ['5', ''],
      ['__proto__', '原'],
      ['001', '乙 5"\n涤纶'],
    ])
    useUiStore().sheetCurrentRow = 1
    await expect.element(byRole('variable-preview')).toHaveTextContent('P-原')
  })

  it('adds blank rows that stay apart, and merges rows of one original', async () => {
    const { mapping } = await openVariable('对照表')
    for (let row = 0; row < 3; row++) await button('增加一行').click()
    await field('显示值').last().fill('下')
    await field('原值').last().fill('')
    await userEvent.keyboard('{Enter}')
    expect(mapping()).toEqual([
      ['', '下'],
      [' ', ''],
    ])
  })

  it('brings a deleted row back with one undo, also while another is typed in', async () => {
    const { mapping, store } = await openVariable('对照表')
    paste('L\t大\nM\t中')
    await field('原值').first().click()
    await userEvent.keyboard('X')
    await button('删除').nth(1).click()
    await expect.poll(() => mapping()?.length).toBe(1)
    store.undo()
    expect(mapping()?.map((texts) => texts.join(''))).toEqual(['LX大', 'M中'])
  })

  it.each([
    { row: 'another row', typed: '36', position: 1, left: ['36', 'L大', 'S小'] },
    { row: 'its own row', typed: '36', position: 3, left: ['L大', 'M中', 'S小'] },
    { row: 'its own row', typed: 'M', position: 3, left: ['L大', 'M中', 'S小'] },
  ])('deletes $row on a click while $typed is being typed', async ({ typed, position, left }) => {
    const { mapping } = await openVariable('对照表')
    paste('L\t大\nM\t中\nS\t小')
    await button('增加一行').click()
    await field('原值').last().click()
    await userEvent.keyboard(typed)
    await button('删除').nth(position).click()
    expect(mapping()?.map((texts) => texts.join(''))).toEqual(left)
  })

  it('draws few rows of a long table, and follows one that moves up as it is left', async () => {
    const { mapping } = await openVariable('对照表')
    paste(Array.from({ length: 2000 }, (_, index) => `x${index}\t甲`).join('\n'))
    await button('增加一行').click()
    await expect.element(field('原值').last()).toHaveValue('')
    expect(field('原值').elements().length).toBeLessThan(30)
    await field('原值').last().fill('5')
    await userEvent.keyboard('{Tab}five')
    expect(mapping()?.filter(([, display]) => display !== '甲')).toEqual([['5', 'five']])
  })

  it('takes back a tick that the store refuses', async () => {
    const { store } = await openVariable('价格')
    await store.lockTemplate(store.activeTemplateId, '密')
    await page.getByRole('checkbox').click()
    await expect.element(page.getByRole('checkbox')).not.toBeChecked()
  })
})
