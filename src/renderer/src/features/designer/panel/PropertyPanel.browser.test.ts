import { beforeAll, describe, expect, it, onTestFinished, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import type { ElementType } from '@/core/document/records'
import { loadLabelTools } from '@/core/rendering/labelTools'
import { useUiStore } from '@/stores/ui/uiStore'
import { loadSystemFonts } from './properties/fontOptions'
import { button, choose, field, list, openPanel, showTab, toggle } from './testing/openPanel'

beforeAll(loadLabelTools)

const headings = () => [...document.querySelectorAll('h3')].map((heading) => heading.innerText)

it.each<{ types: ElementType[]; groups: string[]; required: boolean; mixed: boolean }>([
  { types: [], groups: ['当前模板'], required: false, mixed: false },
  { types: ['text', 'field'], groups: ['位置与尺寸', '文字'], required: true, mixed: false },
  { types: ['rect', 'line'], groups: ['位置与尺寸', '形状'], required: false, mixed: false },
  { types: ['qrcode'], groups: ['位置与尺寸', '二维码'], required: true, mixed: false },
  { types: ['text', 'barcode'], groups: ['位置与尺寸'], required: true, mixed: true },
  { types: ['image'], groups: ['位置与尺寸'], required: false, mixed: false },
  { types: ['image', 'rect'], groups: ['位置与尺寸'], required: false, mixed: true },
])('shows for $types the groups $groups', ({ types, ...expected }) => {
  const { text } = openPanel(types.map((type) => ({ type })))
  expect({
    groups: headings(),
    required: text().includes('必填'),
    mixed: text().includes('选中了多个类型的元素'),
  }).toEqual(expected)
})

describe('position', () => {
  it('moves several elements by their common edge, and leaves their size alone', async () => {
    const { elements } = openPanel([
      { type: 'rect', x: 30 },
      { type: 'text', x: 10 },
    ])
    await expect.element(field('宽')).toHaveValue('30.0')
    await expect.element(field('宽')).toBeDisabled()
    await field('X').fill('20')
    expect(elements().map(({ x }) => x)).toEqual([40, 20])
  })

  it.each([
    { typed: '12', side: 12 },
    { typed: '3', side: 5 },
    { typed: 'abc', side: 10 },
    { typed: '1e307', side: 10 },
  ])('keeps a QR code square: $typed gives $side', async ({ typed, side }) => {
    const { first } = openPanel([{ type: 'qrcode' }])
    await field('宽').fill(typed)
    expect(first()).toMatchObject({ width: side, height: side })
  })

  it("gives no element another one's old number back", async () => {
    const { store, elements } = openPanel([
      { type: 'rect', x: 3 },
      { type: 'rect', x: 20 },
    ])
    store.setSelection(['e0'])
    await field('X').click({ clickCount: 3 })
    await userEvent.keyboard('20.0')
    store.setSelection(['e1'])
    await field('Y').click()
    await userEvent.keyboard('{Control>}zzzz{/Control}')
    expect(elements().map(({ x }) => x)).toEqual([20, 20])
  })

  it('shows the stored value again after a locked template has refused', async () => {
    const { store, notes } = openPanel([{ type: 'text', x: 4 }])
    await store.lockTemplate(store.activeTemplateId, '密')
    await field('X').fill('20')
    await userEvent.tab()
    await expect.element(field('X')).toHaveValue('4.0')
    await expect.element(page.getByRole('checkbox')).toBeDisabled()
    expect(await notes()).toEqual([expect.stringContaining('这个模板已锁定')])
  })
})

it('makes a mixed selection required in one step', async () => {
  const { elements, undoSteps } = openPanel([{ type: 'text', required: true }, { type: 'barcode' }])
  await expect.element(page.getByRole('checkbox')).toBePartiallyChecked()
  await page.getByRole('checkbox').click()
  expect(elements().map(({ required }) => required)).toEqual([true, true])
  expect(undoSteps()).toBe(1)
})

it('lists the layers from the top, without unknown kinds, and selects one', async () => {
  const unknown = JSON.parse('{ "type": "table", "name": "表", "zIndex": 9 }')
  const { store, text } = openPanel([
    { type: 'text', name: '甲', zIndex: 1 },
    { type: 'image', name: '乙', zIndex: 3 },
    { type: 'rect', name: '丙', zIndex: 1 },
    unknown,
  ])
  await showTab('图层')
  expect(text().split('\n').slice(3)).toEqual(['乙', '甲', '丙'])
  await button('丙').click()
  expect(store.selectedIds).toEqual(['e2'])
})

describe('text', () => {
  it('writes one field to all, and leaves those that differ as they are', async () => {
    const { elements, notes } = openPanel([
      { type: 'text', text: { fontSize: 8, fontFamily: '别处的字体' } },
      { type: 'field', text: { fontSize: 12 } },
    ])
    await expect.element(field('字号')).toBeDisabled()
    await expect.element(list('字体')).toHaveTextContent('多个值')
    expect(await notes()).toEqual([])

    await toggle('加粗').click()
    await choose('字体', 'Lorvane锐线体')
    const written = { fontWeight: 'bold', fontFamily: 'Lorvane锐线体2.0' }
    expect(elements()).toMatchObject([
      { text: { ...written, fontSize: 8 } },
      { text: { ...written, fontSize: 12 } },
    ])
  })

  it('keeps a font of another computer, and says what that means', async () => {
    const { notes } = openPanel([{ type: 'text', text: { fontFamily: '别处的字体' } }])
    await expect.element(list('字体')).toHaveTextContent('别处的字体')
    expect(await notes()).toEqual([expect.stringContaining('没有打包进软件')])
  })

  it.each([
    { faces: ['乙', '', 'Noto Sans SC', '甲', '乙'], listed: ['乙', '甲'] },
    { faces: ['Source Han Sans CN'], listed: ['SimSun'] },
    { faces: null, listed: ['SimSun'] },
  ])('lists of the installed fonts $faces: $listed', async ({ faces, listed }) => {
    vi.stubGlobal('queryLocalFonts', async () => {
      if (!faces) throw new DOMException('refused')
      return faces.map((family) => ({ family }))
    })
    vi.spyOn(document.fonts, 'check').mockImplementation((font) => font === '12px "SimSun"')
    onTestFinished(() => void vi.unstubAllGlobals().restoreAllMocks())
    expect(await loadSystemFonts()).toEqual(listed)
  })
})

it('takes the fill from shapes that differ, and offers a radius only to rectangles', async () => {
  const { elements, text } = openPanel([
    { type: 'rect', shape: { fillColor: '#000000' } },
    { type: 'line' },
  ])
  expect(document.querySelector('[aria-checked="true"]')).toBeNull()
  expect(text()).not.toContain('圆角')
  await toggle('无填充').click()
  await field('线宽').fill('0.25')
  const shape = { fillColor: null, strokeWidth: 0.3 }
  expect(elements()).toMatchObject([{ shape }, { shape }])
})

const bound = (columnKey: string, columnName: string, prefix = '') =>
  ({ mode: 'column', columnKey, columnName, prefix }) as const

it('measures a QR code for the current row, and warns of its size', async () => {
  const { text, notes, first } = openPanel([{ type: 'qrcode', source: bound('B', '条码') }])
  expect(text()).toContain('实际 14.5 × 14.5 毫米 · 21 模块')
  expect(await notes()).toEqual([
    expect.stringContaining('需要 14.5 毫米见方，超出了元素框的 10.0'),
  ])

  await button('模块宽度减少').click({ clickCount: 3 })
  expect(first()?.qrcode?.moduleWidth).toBe(2)
  useUiStore().sheetCurrentRow = 1
  expect(await notes()).toEqual([expect.stringContaining('模块只有 0.25 毫米')])
  expect(text()).not.toContain('实际尺寸')
})

describe('barcode', () => {
  const barcode = { type: 'barcode', source: bound('B', '条码', 'P-'), height: 16 } as const

  it('checks the bare cell against the symbology', async () => {
    const { notes } = openPanel([{ ...barcode, width: 50, height: 26 }])
    await choose('条码类型', 'EAN-13')
    expect(await notes()).toEqual([])
    useUiStore().sheetCurrentRow = 1
    expect(await notes()).toEqual(['当前预览数据不能用于这个码制：EAN-13 内容不能为空'])
  })

  it.each([
    { width: 10, height: 16, notes: ['元素框太窄', 'Code128 模块宽度太窄'] },
    { width: 40, height: 2, notes: ['元素框太矮', 'Code128 高度太低'] },
    { width: 24, height: 9, notes: ['Code128 模块宽度太窄', 'Code128 高度太低'] },
    {
      width: 40,
      height: 20,
      barcode: { fit: 'module' as const, barHeight: 20 },
      notes: ['Code128 所在的元素框太矮'],
    },
    {
      width: 40,
      height: 5,
      barcode: { symbology: 'datamatrix' as const },
      notes: ['元素框太矮', 'DataMatrix 模块宽度太窄'],
    },
  ])('warns in a box of $width × $height', async ({ notes: expected, ...box }) => {
    const { notes } = openPanel([{ ...barcode, ...box }])
    expect(await notes()).toEqual(expected.map((start) => expect.stringContaining(start)))
  })

  it('asks for no wider box where the label has no room for the barcode', async () => {
    const source = { mode: 'static', value: 'A'.repeat(99) } as const
    const { notes } = openPanel([{ ...barcode, source, width: 50 }])
    expect(await notes()).toEqual([expect.stringContaining('放不下。请换更宽的标签')])
    await toggle('固定模块宽度').click()
    await showTab('数据源')
    expect(await notes()).toContainEqual(expect.stringContaining('超出标签边缘'))
  })

  it('keeps its size when the fit changes, each time in a step of its own', async () => {
    const { first, undoSteps } = openPanel([{ ...barcode, width: 40 }])
    await toggle('固定模块宽度').click()
    expect(first()).toMatchObject({ width: 40, barcode: { moduleWidth: 2, barHeight: 11.88 } })
    await toggle('跟随元素框').click()
    expect(first()).toMatchObject({ width: 29.25, height: 16, barcode: { fit: 'stretch' } })
    expect(undoSteps()).toBe(2)
  })

  it('changes only the fit of several', async () => {
    const { elements } = openPanel([barcode, { ...barcode, barcode: { showText: false } }])
    await toggle('固定模块宽度').click()
    await page.getByRole('switch').click()
    expect(elements()).toMatchObject([
      { barcode: { fit: 'module', moduleWidth: 2, showText: true } },
      { barcode: { fit: 'module', moduleWidth: 2, showText: false } },
    ])
  })
})
