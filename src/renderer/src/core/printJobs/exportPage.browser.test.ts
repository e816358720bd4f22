import { expect, it } from 'vitest'
import { scene } from '@/config/scene'
import type { ElementSource } from '../document/records'
import { orderProject } from '@/testing/orderProject'
import { newElement } from '../templates/newElement'
import { buildExportPage } from './exportPage'
import { sourceOf } from './testing/sourceOf'

const serial: ElementSource = {
  mode: 'serial',
  start: 1,
  step: 1,
  padLength: 3,
  increment: 'piece',
  columnKey: '',
  columnName: '',
  prefix: 'No.',
  suffix: '',
  emptyBehavior: 'blank',
}

function sourceWith(...quantities: string[]) {
  const rows = quantities.map((quantity) => ['', '', quantity])
  const source = sourceOf(rows, { serial: { pieceOffset: 10 } })
  const elements = [{ ...newElement('text', { x: 0, y: 0 }, { width: 40 }, []), source: serial }]
  return { ...source, elements, label: { ...source.label, width: 45.5, cols: 2 } }
}
const exported = (source: ReturnType<typeof sourceOf>) => buildExportPage(source, '', new Date())

it('gives every piece a page and goes on with the numbers of the last job', async () => {
  const { html, pieces, pageSizeMicrons } = await exported(sourceWith('2', '', '1'))
  expect(html.match(/<div class="page">|No\.\d+/g)).toEqual([
    '<div class="page">',
    'No.011',
    '<div class="page">',
    'No.012',
    '<div class="page">',
    'No.013',
  ])
  expect([pieces, pageSizeMicrons]).toEqual([3, { width: 45500, height: 30000 }])
})

it('tells of rows without labels and of labels without their barcode', async () => {
  const ean = newElement(
    'barcode',
    { x: 3, y: 3 },
    { columnBinding: { columnKey: 'B', columnName: '条码' }, width: 44, height: 20 },
    [],
  )
  const barcode = { ...ean.barcode!, symbology: 'ean13' as const }
  const elements = [{ ...ean, barcode, required: true }]
  const remarksOf = async (...rows: string[][]) =>
    (await exported({ ...sourceOf(rows), elements })).remarks
  const sound = ['衬衫', '690123456789', '1']
  expect(await remarksOf(sound)).toEqual([])
  expect(await remarksOf(sound, ['长裤', '6901', '2'], ['外套', '6901', '5打'])).toEqual([
    expect.stringMatching(
      /^其中 2 张存在问题，第一张来自第 3 行：「条码 1」.+，已用占位文字代替。/,
    ),
    expect.stringMatching(/^有 1 行的数量无法识别，没有导出，第一处在第 4 行。/),
  ])
  expect(await remarksOf(sound, ['帽子', '', '1'])).toEqual([
    expect.stringMatching(/^第 3 行的必填项「条码 1」是空的，导出的标签上也是空的。/),
  ])
})

it('names rows without a code as the main window does, but none twice', async () => {
  const rows = [
    ['', 'SKU-1', '1'],
    ['合计', '', '3'],
    ['', '', '2'],
  ]
  const [name, ...others] = orderProject(rows).templates[0]!.elements
  const elements = [{ ...name!, required: true }, ...others]
  expect((await exported({ ...sourceOf(rows), elements })).remarks).toEqual([
    expect.stringMatching(/^第 2 行、第 4 行的必填项「.+」是空的/),
    '第 3 行的「条码」是空的，却要打 3 张，请先核对。',
  ])
})

it('tells of each text that is cut in the words of a start, and once', async () => {
  const textAt = (x: number, name: string, changes: Partial<ElementSource>) => {
    const element = newElement('text', { x, y: 2 }, { width: 30, height: 4 }, [])
    return { ...element, name, source: { ...element.source, ...changes } as ElementSource }
  }
  const elements = [
    textAt(2, '洗标', { value: '手洗\n不可漂白' }),
    textAt(48, '价格', { value: '¥1299' }),
    // A start does not ask about what stands for a missing text.
    textAt(48, '产地 广州', { value: '', emptyBehavior: 'placeholder' }),
  ]
  expect((await exported({ ...sourceOf([['', '', '1']]), elements })).remarks).toEqual([
    `有内容打不完整：
第 2 行的「洗标」：「不可漂白」这行字放不下，打不出来。
第 2 行的「价格」：「¥1299」超出标签边缘，完整打出的只有「¥」。`,
    expect.stringContaining('「产地 广州」超出标签边缘，打不完整。'),
  ])
})

it('tells of each code that the edge cuts as a start refuses it, by its first row', async () => {
  const codeAt = (type: 'barcode' | 'qrcode', x: number) =>
    newElement(type, { x, y: 3 }, { value: 'SKU-1', width: 30, height: 20 }, [])
  const elements = [codeAt('qrcode', 40), codeAt('barcode', 3), codeAt('barcode', 40)]
  const rows = [
    ['', '', '0'],
    ['', '', '2'],
    ['', '', '1'],
  ]
  const { cutByEdge } = scene.barcode.validation
  expect((await exported({ ...sourceOf(rows), elements })).remarks).toEqual([
    `第 3 行：${cutByEdge('qrcode')}`,
    `第 3 行：${cutByEdge('code128')}`,
  ])
})

it('has no document without labels', async () => {
  expect(await exported(sourceWith('0', ''))).toMatchObject({ html: '', pieces: 0 })
})

it('leaves the template alone whose column has moved', async () => {
  const binding = { columnBinding: { columnKey: 'A', columnName: '数量' } }
  const source = {
    ...sourceWith('2'),
    elements: [newElement('field', { x: 0, y: 0 }, binding, [])],
  }
  const before = structuredClone(source.elements)
  expect((await exported(source)).html).toContain('>2<')
  expect(source.elements).toEqual(before)
})
