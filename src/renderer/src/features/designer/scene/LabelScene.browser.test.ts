import { beforeAll, expect, it, onTestFinished, vi } from 'vitest'
import type { LabelElement } from '@/core/document/records'
import { patchElement } from '@/core/elements/normalizeElement'
import { loadLabelTools } from '@/core/rendering/labelTools'
import { boundTo, elementOf, type Box } from '../testing/elements'
import { LabelScene } from './LabelScene'

const BOX: Box = [0, 0, 30, 20]
const [ORANGE, GREY] = ['#FFF4E5', '#F5F6F8']

beforeAll(loadLabelTools)

function sceneWith(...elements: LabelElement[]) {
  const surface = document.createElement('canvas')
  const scene = new LabelScene(surface)
  onTestFinished(() => scene.dispose())
  scene.applyViewport({ width: 240, height: 160 }, 2, 1)
  scene.syncElements(elements, null)
  const picture = () => {
    scene.canvas.renderAll()
    return surface.toDataURL()
  }
  return { scene, picture }
}

it.each([
  { element: elementOf('f', 'field', BOX), label: '〔未绑定〕', fill: ORANGE },
  {
    element: elementOf('p', 'field', BOX, boundTo('B', '吊牌价', { mode: 'price' })),
    label: '〔吊牌价〕',
    fill: ORANGE,
  },
  {
    element: elementOf('b', 'barcode', BOX, boundTo('A', '款号')),
    label: '〔款号〕',
    fill: ORANGE,
  },
  { element: elementOf('  ', 'barcode', BOX), label: '条码内容为空', fill: GREY },
  {
    element: elementOf('中文', 'barcode', BOX),
    label: 'Code128 条码无法表示「中文」：含有条码无法表示的字符',
    fill: GREY,
  },
  {
    element: elementOf('12345', 'barcode', BOX, { barcode: { symbology: 'ean13' } }),
    label: 'EAN-13 必须是 12 位或 13 位数字',
    fill: GREY,
  },
  { element: elementOf('', 'qrcode', BOX), label: '二维码内容为空', fill: GREY },
])('shows $label for the $element.type "$element.id"', ({ element, label, fill }) => {
  const { scene, picture } = sceneWith(element)
  const written = vi.spyOn(CanvasRenderingContext2D.prototype, 'fillText')
  onTestFinished(() => written.mockRestore())
  picture()
  const lines = written.mock.calls.map(([line]) => line)
  expect([lines.join(''), scene.canvas.item(0).fill]).toEqual([label, fill])
})

it('ends with the bitmap of the last content, however quickly that came', async () => {
  const code = elementOf('first', 'qrcode', BOX)
  const holding = (value: string) => patchElement(code, { source: { value } })
  const wanted = sceneWith(holding('last'))
  const blank = sceneWith().picture()
  const { scene, picture } = sceneWith(code)
  for (const value of ['second', '', 'last']) scene.syncElements([holding(value)], null)
  await expect.poll(wanted.picture, { timeout: 10_000 }).not.toBe(blank)
  await expect.poll(picture, { timeout: 10_000 }).toBe(wanted.picture())
})

it.each([1, 1.5])(
  'a move leaves the picture of a whole redraw, at a ratio of %s',
  async (ratio) => {
    const others = [
      elementOf('下层', 'text', [2, 2, 20, 8]),
      // Its bars reach far out of its box.
      elementOf('6901234567892', 'barcode', [0, 11, 3, 2], { barcode: { fit: 'module' } }),
      elementOf('line', 'line', [1, 6, 28, 0.1], { shape: { strokeWidth: 2 } }),
    ]
    const moved = elementOf('moved', 'field', [18, 7.3, 9, 9])
    const { scene } = sceneWith()
    const dots = () => scene.canvas.getContext().getImageData(0, 0, 360, 240).data
    scene.applyViewport({ width: 240, height: 160 }, 2, ratio)
    scene.syncElements([moved, ...others], null)
    const drawn = vi.spyOn(scene.canvas.getContext(), 'drawImage')
    await vi.waitUntil(() => drawn.mock.calls.length > 0, 10_000)

    scene.syncElements([{ ...moved, x: 14.4, y: 5.1 }, ...others], null)
    const afterMove = dots()
    scene.canvas.renderAll()
    expect(dots().filter((value, at) => Math.abs(value - (afterMove[at] ?? 0)) > 8)).toHaveLength(0)
  },
)

it('moves and restacks texts without fitting them again', () => {
  const [a, b] = [elementOf('a', 'text', BOX), elementOf('b', 'text', BOX)]
  const { scene } = sceneWith(a, b)
  const [lower, upper] = scene.canvas.getObjects()
  const measured = vi.spyOn(CanvasRenderingContext2D.prototype, 'measureText')
  onTestFinished(() => measured.mockRestore())
  scene.syncElements([b, patchElement(a, { x: 25.4, zIndex: 9 })], null)
  expect(scene.canvas.getObjects().map((one) => [lower, upper].indexOf(one))).toEqual([1, 0])
  expect([lower?.left, measured.mock.calls]).toEqual([expect.closeTo(96), []])
})
