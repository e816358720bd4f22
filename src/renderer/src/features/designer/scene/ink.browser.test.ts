import { createPinia, setActivePinia } from 'pinia'
import { beforeAll, describe, expect, it } from 'vitest'
import { page } from 'vitest/browser'
import { nextTick } from 'vue'
import garmentTag from '@tests/samples/garment-tag.bvkp?raw'
import longTexts from '@tests/samples/long-texts.bvkp?raw'
import symbologies from '@tests/samples/symbologies.bvkp?raw'
import { parseProject } from '@/core/document/parseProject'
import type { LabelElement, LabelLayout, SheetData } from '@/core/document/records'
import { patchElement } from '@/core/elements/normalizeElement'
import { LABEL_LANGUAGE } from '@/core/rendering/labelCanvas'
import { renderLabel } from '@/core/rendering/labelRenderer'
import { loadLabelTools } from '@/core/rendering/labelTools'
import { mmToCssPx } from '@/core/units'
import { useSheetStore } from '@/stores/sheet/sheetStore'
import { useTemplateStore } from '@/stores/template/templateStore'
import { useUiStore } from '@/stores/ui/uiStore'
import { byRole, mountComponent } from '@/testing/mountComponent'
import Canvas from '../canvas/Canvas.vue'
import { boundTo, elementOf, templateOf } from '../testing/elements'
import { useCanvasViewport } from '../viewport/useCanvasViewport'

const ZOOM = 4
const PX_PER_MM = mmToCssPx(1, ZOOM)
/** Every element is drawn alone near the corner, so that the screenshots stay small. */
const MARGIN_MM = 3

const garment = projectOf(garmentTag)
const fixed = (value: string, more: object = {}) => ({ source: { value, ...more } })
const HARD_CASES = [
  elementOf('three lines', 'text', [5, 5, 60, 20], fixed('成分\nCotton 95%\n氨纶 5%')),
  elementOf('5 pt', 'text', [5, 5, 40, 5], { text: { fontSize: 5 } }),
  elementOf('right, spaced', 'text', [5, 5, 60, 8], { text: { align: 'right', letterSpacing: 2 } }),
  elementOf('bottom', 'text', [5, 5, 60, 20], {
    ...fixed('甲\ngjy\n'),
    text: { align: 'center', verticalAlign: 'bottom', lineHeight: 2 },
  }),
  elementOf('cut at its box', 'text', [5, 5, 60, 6], {
    ...fixed('国\n国\n国'),
    text: { verticalAlign: 'middle' },
  }),
  elementOf(
    'tabs',
    'text',
    [5, 5, 60, 8],
    fixed('颜色\t黑\tM', { prefix: '「（', suffix: '）」。' }),
  ),
  elementOf(
    'price with a sign',
    'text',
    [5, 5, 60, 8],
    fixed('¥1299.00', { prefix: '¥', suffix: '元/件' }),
  ),
  elementOf('other font', 'text', [5, 5, 60, 12], {
    text: { fontFamily: 'Nowhere', fontSize: 20 },
  }),
  elementOf('（甲）；（乙）：“丙——丁：”；（', 'text', [5, 5, 70, 8]),
  elementOf('bound text', 'text', [5, 5, 60, 8], boundTo('B', '款号', { prefix: 'P-' })),
  elementOf('fixed field', 'field', [5, 5, 60, 8], { source: { mode: 'static', value: '固定' } }),
  elementOf('prefixed code', 'qrcode', [5, 5, 20, 20], fixed('A', { prefix: 'P-'.repeat(20) })),
  elementOf('thick rectangle', 'rect', [5, 5, 30, 20], { shape: { strokeWidth: 3 } }),
  elementOf('all stroke', 'rect', [5, 5, 30, 2], { shape: { strokeWidth: 3 } }),
  elementOf('thick line', 'line', [5, 5, 30, 10], { shape: { strokeWidth: 3 } }),
  elementOf('upright line', 'line', [5, 5, 0.2, 20], { shape: { strokeWidth: 3 } }),
]

beforeAll(async () => {
  document.documentElement.lang = LABEL_LANGUAGE
  await loadLabelTools()
  await page.viewport(1900, 1400)
}, 60_000)

describe.each([
  { name: 'garment-tag', ...garment },
  { name: 'long-texts', ...projectOf(longTexts) },
  { name: 'symbologies', ...projectOf(symbologies) },
  { name: 'hard cases', ...garment, elements: HARD_CASES },
])('the canvas has the ink of the print: $name', ({ elements, label, sheet }) => {
  it.each(elements)('$id', async (original) => {
    const element = {
      ...original,
      x: MARGIN_MM + (original.x % 1),
      y: MARGIN_MM + (original.y % 1),
    }
    const paper = {
      ...label,
      width: Math.ceil(element.width) + 10,
      height: Math.ceil(element.height) + 10,
    }
    const printed = await printedInk(element, paper, sheet)
    const surface = await drawAlone(element, paper, sheet)
    const toleranceMm = element.shape && element.shape.strokeStyle !== 'solid' ? 1 : 0.25
    expect(printed.every(Number.isFinite)).toBe(true)
    await expect
      .poll(() => worstEdgeMm(printed, inkOf(surface)), { timeout: 10_000 })
      .toBeLessThanOrEqual(toleranceMm)
  })
})

it.each(HARD_CASES.filter(({ id }) => ['three lines', 'right, spaced'].includes(id)))(
  'lets no text jump when its editor opens: $id',
  async (original) => {
    const element = patchElement(original, { text: { verticalAlign: 'middle' } })
    const paper = { ...garment.label, width: 70, height: 30 }
    const printed = await printedInk(element, paper, garment.sheet)
    await drawAlone(element, paper, garment.sheet)
    const { left, top } = byRole('canvas-paper').getBoundingClientRect()
    const place = { clientX: left + 10 * PX_PER_MM, clientY: top + 10 * PX_PER_MM }
    byRole('canvas-workspace').dispatchEvent(new MouseEvent('dblclick', place))
    await expect.element(page.getByLabelText('编辑文字')).toHaveFocus()
    const edited = inkOf(await photograph(byRole('canvas-paper')))
    expect(worstEdgeMm(printed, edited)).toBeLessThanOrEqual(0.25)
  },
)

function worstEdgeMm(expected: readonly number[], found: readonly number[]): number {
  return Math.max(...expected.map((edge, index) => Math.abs(edge - (found[index] ?? NaN))))
}

async function photograph(element: HTMLElement): Promise<HTMLImageElement> {
  const shot = new Image()
  shot.src = `data:image/png;base64,${await page.screenshot({ element, save: false })}`
  await shot.decode()
  return shot
}

function projectOf(text: string) {
  const { label, sheet, templates } = parseProject(text).project
  return { label, sheet, elements: templates.flatMap(({ elements }) => elements) }
}

async function drawAlone(element: LabelElement, label: LabelLayout, sheet: SheetData) {
  setActivePinia(createPinia())
  useSheetStore().setSheet(sheet)
  useTemplateStore().setTemplates([templateOf([element])], 'template')
  useUiStore().designerRealData = true
  const viewport = useCanvasViewport()
  const { host } = mountComponent(Canvas, { label, viewport })
  host.style.cssText = 'display: grid; height: 600px'
  await expect.poll(() => viewport.viewportSize.value.width, { timeout: 10_000 }).toBeGreaterThan(0)
  viewport.setZoom(ZOOM)
  await nextTick()
  const surface = byRole('canvas-paper').querySelector('canvas')
  if (!surface) throw new Error('The paper has no canvas.')
  return surface
}

async function printedInk(element: LabelElement, label: LabelLayout, sheet: SheetData) {
  const row = sheet.rows[0] ?? { id: '', cells: [] }
  const { html } = renderLabel({ elements: [element], label, row, columns: sheet.columns })
  const host = document.body.appendChild(document.createElement('div'))
  host.style.cssText = `position:fixed;z-index:1;top:0;font:initial;background:#fff;zoom:${ZOOM}`
  host.innerHTML = html
  await Promise.all([...host.querySelectorAll('img')].map((image) => image.decode()))
  const shot = await photograph(host)
  host.remove()
  expect(shot.width / PX_PER_MM).toBeCloseTo(label.width, 0)
  return inkOf(shot)
}

/** Left, top, right and bottom edge of what is nearer to black than to white, in millimetres. */
function inkOf(picture: HTMLImageElement | HTMLCanvasElement): number[] {
  const { width, height } = picture
  const context = new OffscreenCanvas(width, height).getContext('2d')
  if (!context) throw new Error('There is no drawing context.')
  context.fillStyle = '#fff'
  context.fillRect(0, 0, width, height)
  context.drawImage(picture, 0, 0)
  const { data } = context.getImageData(0, 0, width, height)
  let [left, top, right, bottom] = [Infinity, Infinity, -Infinity, -Infinity]
  for (let pixel = 0; pixel < width * height; pixel++) {
    // By its blue, so that the editor's frame is no ink.
    if ((data[pixel * 4 + 2] ?? 255) >= 128) continue
    const [x, y] = [pixel % width, Math.floor(pixel / width)]
    left = Math.min(left, x)
    top = Math.min(top, y)
    right = Math.max(right, x + 1)
    bottom = y + 1
  }
  return [left, top, right, bottom].map((px) => px / PX_PER_MM)
}
