import { mkdtempSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import type { Page } from 'puppeteer-core'
import type { LabelElement } from '@/core/document/records'
import { boundTo, elementOf, templateOf, type Box } from '@/features/designer/testing/elements'
import { elementsInPage, enterDesigner, onLabel, openPanelTab } from '../harness/designer'
import { shownFile } from '../harness/mainWindow'
import { readProject, writeProject } from '../harness/projectFiles'
import { startProgram } from '../harness/startProgram'
import { atMost, median, type BenchResult } from './benchResult'

const ELEMENTS = 300
const FEW_ELEMENTS = 3
const COLUMNS = 15
const ROUNDS = 45
/** Not counted: the browser compiles the page's code while it first runs. */
const WARM_UP_ROUNDS = 15
const SAMPLE = fileURLToPath(new URL('../samples/garment-tag.bvkp', import.meta.url))

const TWO_FRAMES = 'new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(done)))'

/** A very full label with real data in the real window, against the same steps on a nearly empty one. */
export async function benchDesigner(): Promise<BenchResult[]> {
  const few = await measureLabelOf(FEW_ELEMENTS)
  const many = await measureLabelOf(ELEMENTS)
  const against = (name: string, step: keyof typeof many, limit: number) => {
    const times = `${many[step].toFixed(1)} ms against ${few[step].toFixed(1)} ms with ${FEW_ELEMENTS}`
    return atMost(
      `designer with ${ELEMENTS} elements, ${name} (${times})`,
      many[step] / few[step],
      '×',
      limit,
    )
  }
  return [
    against('one movement of a drag', 'move', 1.5),
    against('its release', 'release', 2.2),
    against('one keystroke in the panel', 'keystroke', 3),
  ]
}

async function measureLabelOf(count: number) {
  const folder = mkdtempSync(join(tmpdir(), 'bench-designer-'))
  const program = startProgram({ files: [writeLabelOf(count, folder)] })
  try {
    const page = await program.mainPage()
    await shownFile(page, 'label.bvkp')
    await enterDesigner(page)
    await page.click('[data-role="preview-real-data"]')
    await openPanelTab(page, '数据源')
    return await measure(page)
  } finally {
    await program.stop()
    await rm(folder, { recursive: true, force: true, maxRetries: 5 })
  }
}

/** Processor time of the page until all is drawn, less that of waiting for the frames. */
async function measure(page: Page) {
  const inspector = await page.createCDPSession()
  await inspector.send('Performance.enable', { timeDomain: 'threadTicks' })
  async function workMs(): Promise<number> {
    const { metrics } = await inspector.send('Performance.getMetrics')
    return 1000 * (metrics.find(({ name }) => name === 'TaskDuration')?.value ?? NaN)
  }
  async function workOf(act: () => Promise<unknown>): Promise<number> {
    await page.evaluate(TWO_FRAMES)
    const before = await workMs()
    await act()
    await page.evaluate(TWO_FRAMES)
    return (await workMs()) - before
  }

  const rounds = []
  for (let round = 0; round < ROUNDS; round++) {
    const idle = await workOf(async () => {})
    const dragged = (await elementsInPage(page)).at(-1) ?? { x: 0, y: 0 }
    const [x, y] = await onLabel(page, [dragged.x + 8, dragged.y + 4])
    const way = round % 2 === 0 ? 10 : -10
    await page.mouse.move(x, y)
    await page.mouse.down()
    await page.mouse.move(x + way, y + way)
    const move = await workOf(() => page.mouse.move(x + 2 * way, y + 2 * way))
    const release = await workOf(() => page.mouse.up())
    await page.click('[data-role="property-panel"] textarea')
    const keystroke = await workOf(() => page.keyboard.press(way > 0 ? 'a' : 'Backspace'))
    const after = (await elementsInPage(page)).at(-1)
    if (after?.x === dragged.x) throw new Error('The drag has moved nothing.')
    if (way > 0 !== JSON.stringify(after?.source).includes('合格证a')) {
      throw new Error('The keystroke has not reached the template.')
    }
    rounds.push({ idle, move, release, keystroke })
  }
  const counted = rounds.slice(WARM_UP_ROUNDS)
  const net = (name: 'move' | 'release' | 'keystroke') =>
    median(counted.map((round) => round[name] - round.idle))
  return { move: net('move'), release: net('release'), keystroke: net('keystroke') }
}

/** Every kind in turn; the topmost is the fixed text that is dragged and typed into. */
function writeLabelOf(count: number, folder: string): string {
  const { sheet, label, templates } = readProject(SAMPLE)
  const image = templates[0]?.elements.find((element) => element.image)?.image
  const kinds: ((id: string, box: Box) => LabelElement)[] = [
    (id, box) => elementOf(id, 'text', box),
    (id, box) => elementOf(id, 'field', box, boundTo('A', '品名')),
    (id, box) => elementOf(id, 'barcode', box, boundTo('B', '款号')),
    (id, box) => elementOf(id, 'qrcode', box, boundTo('F', '条码')),
    (id, box) => elementOf(id, 'rect', box),
    (id, box) => elementOf(id, 'line', box),
    (id, box) => elementOf(id, 'image', box, { image }),
  ]
  const elements = Array.from({ length: count - 1 }, (_, index) => {
    const box: Box = [(index % COLUMNS) * 5, Math.floor(index / COLUMNS) * 4, 26, 18]
    return kinds[index % kinds.length]?.(`e${index}`, box) ?? []
  }).flat()
  const template = templateOf([...elements, elementOf('合格证', 'text', [31, 31, 30, 8])], {
    label: { ...label, width: 100, height: 100 },
  })
  return writeProject(folder, 'label.bvkp', [], {
    sheet,
    templates: [template],
    activeTemplateId: template.id,
  })
}
