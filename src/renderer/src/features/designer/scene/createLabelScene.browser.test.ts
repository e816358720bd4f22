import { beforeAll, expect, it, onTestFinished, vi } from 'vitest'
import type { LabelElement } from '@/core/document/records'
import { patchElement } from '@/core/elements/normalizeElement'
import { loadLabelTools } from '@/core/rendering/labelTools'
import { boundTo, elementOf, type Box } from '../testing/elements'
import { createLabelScene } from './createLabelScene'

const BOX: Box = [0, 0, 30, 20]
const [ORANGE, GREY] = ['#FFF4E5', '#F5F6F8']

beforeAll(loadLabelTools)

const VIEW = [{ width: 240, height: 160 }, 2] as const
const nextFrame = () => new Promise(requestAnimationFrame)

function sceneWith(...elements: LabelElement[]) {
  const surface = document.createElement('canvas')
  const scene = createLabelScene(surface)
  onTestFinished(scene.dispose)
  scene.applyViewport(...VIEW, 1)
  scene.syncElements(elements, null)
  const dots = (x = 0, y = 0, width = surface.width, height = surface.height) =>
    surface.getContext('2d')?.getImageData(x, y, width, height).data ?? new Uint8ClampedArray()
  const picture = async () => {
    await nextFrame()
    return surface.toDataURL()
  }
  return { scene, picture, dots }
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
])('shows $label for the $element.type "$element.id"', async ({ element, label, fill }) => {
  const written = vi.spyOn(CanvasRenderingContext2D.prototype, 'fillText')
  onTestFinished(() => written.mockRestore())
  const { picture, dots } = sceneWith(element)
  await picture()
  const lines = written.mock.calls.map(([line]) => line)
  const [red = 0, green = 0, blue = 0] = dots(6, 6, 1, 1)
  const colour = `#${((red << 16) | (green << 8) | blue).toString(16).toUpperCase()}`
  expect([lines.join(''), colour]).toEqual([label, fill])
})

it('ends with the bitmap of the last content, however quickly that came', async () => {
  const code = elementOf('first', 'qrcode', BOX)
  const holding = (value: string) => patchElement(code, { source: { value } })
  const wanted = sceneWith(holding('last'))
  const blank = await sceneWith().picture()
  const { scene, picture } = sceneWith(code)
  for (const value of ['second', '', 'last']) scene.syncElements([holding(value)], null)
  await expect.poll(wanted.picture, { timeout: 10_000 }).not.toBe(blank)
  await expect.poll(picture, { timeout: 10_000 }).toBe(await wanted.picture())
})

it('has a code back at once that was hidden', async () => {
  const code = elementOf('6901234567892', 'barcode', BOX)
  const { scene, picture } = sceneWith(code)
  const blank = await sceneWith().picture()
  await expect.poll(picture, { timeout: 10_000 }).not.toBe(blank)
  const whole = await picture()
  scene.syncElements([code], code.id)
  expect(await picture()).toBe(blank)
  scene.syncElements([code], null)
  expect(await picture()).toBe(whole)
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
    const { scene, dots } = sceneWith(moved, ...others)
    const drawn = vi.spyOn(CanvasRenderingContext2D.prototype, 'drawImage')
    onTestFinished(() => drawn.mockRestore())
    scene.applyViewport(...VIEW, ratio)
    await vi.waitUntil(() => drawn.mock.calls.length > 0, 10_000)

    scene.syncElements([{ ...moved, x: 14.4, y: 5.1 }, ...others], null)
    const afterMove = dots()
    scene.applyViewport(...VIEW, ratio)
    await nextFrame()
    expect(dots().filter((value, at) => Math.abs(value - (afterMove[at] ?? 0)) > 8)).toHaveLength(0)
  },
)

it('moves and restacks texts without fitting them again', async () => {
  const [text, field] = [elementOf('text', 'text', BOX), elementOf('field', 'field', BOX)]
  const { scene, picture } = sceneWith(text, field)
  await picture()
  const restacked = [field, patchElement(text, { x: 5.4, zIndex: 9 })]
  const measured = vi.spyOn(CanvasRenderingContext2D.prototype, 'measureText')
  onTestFinished(() => measured.mockRestore())
  scene.syncElements(restacked, null)
  expect(measured.mock.calls).toEqual([])
  expect(await picture()).toBe(await sceneWith(...restacked).picture())
})
