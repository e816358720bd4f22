import { createPinia, setActivePinia } from 'pinia'
import { afterEach, expect, it, vi } from 'vitest'
import { scene } from '@/config/scene'
import { createEmptyProject } from '@/core/document/fillDefaults'
import { rectsIntersect } from '@/core/geometry/mmRect'
import { loadLabelTools } from '@/core/rendering/labelTools'
import { createPrintTestTemplate } from '@/core/rendering/printTestTemplate'
import { printerNotFound, printTestPageFailed, printTestPageNoPrinter } from '@/utils/errorMessages'
import { useTestPage } from './useTestPage'

afterEach(() => vi.unstubAllGlobals())

async function printTwice({
  printerName = 'TSC',
  printers = ['TSC'],
  method = 'auto',
  cols = 1,
  success = true,
}) {
  const sent: unknown[][] = []
  const send =
    (channel: string) =>
    async (html: string, _name: string, ...rest: unknown[]) => {
      sent.push([channel, html.split('class="label"').length - 1, ...rest])
      return { success, failureReason: '缺纸' }
    }
  vi.stubGlobal('api', {
    log: { write: async () => {} },
    store: { get: async (key: string) => (key.endsWith('printerName') ? printerName : method) },
    print: {
      listPrinters: async () => printers.map((name) => ({ name })),
      printRaster: send('raster'),
      printSilent: send('silent'),
    },
  })
  setActivePinia(createPinia())
  const label = { ...createEmptyProject(30, 50).label, cols, rows: 2 }
  const { notice, printTestPage } = useTestPage(() => label)
  await Promise.all([printTestPage(), printTestPage()])
  return { sent, text: notice.value?.text }
}

it.each([
  { method: 'tspl', request: ['raster', 3, { width: 94_000, height: 50_000 }, [1]] },
  { method: 'legacy', request: ['silent', 6, { width: 94_000, height: 102_000 }] },
])('fills one printed page by $method', async ({ method, request }) => {
  expect(await printTwice({ method, cols: 3 })).toEqual({
    sent: [
      [...request, { settings: { output: method, dpi: 203, rotate180: false, advanced: null } }],
    ],
    text: scene.preview.printTestPage.done,
  })
})

it.each([
  { given: { printers: [] }, text: printerNotFound },
  { given: { printerName: ' ' }, text: printTestPageNoPrinter },
  { given: { printers: ['other'] }, text: '之前选的打印机「TSC」' },
  { given: { printerName: '', cols: 4 }, text: scene.multiUp.rowTooWide(4, 126, 104) },
  { given: { success: false }, text: printTestPageFailed('TSC') },
])('says why no page comes: $given', async ({ given, text }) => {
  expect((await printTwice(given)).text).toContain(text)
})

it('lays the marks out on the edges of the label', async () => {
  await loadLabelTools()
  const elements = createPrintTestTemplate(45, 100)
  expect(Object.fromEntries(elements.map((element) => [element.id, element]))).toMatchObject({
    test_border: { x: 0, y: 0, width: 45, height: 100, zIndex: 1 },
    test_corner_br: { x: 40, y: 95, shape: { fillColor: '#000000' } },
    test_qrcode: { x: 15.25, width: 14.5 },
    test_size_caption: { source: { value: '45.0 x 100.0 mm  203dpi' } },
    test_footer: { y: 83, width: 41, zIndex: 9 },
  })
})

it.each([
  { width: 30, height: 20, shown: ['qrcode'] },
  { width: 40, height: 40, shown: ['barcode', 'size_caption'] },
  { width: 60, height: 40, shown: ['barcode', 'qrcode'] },
  { width: 60, height: 60, shown: ['barcode', 'qrcode', 'size_caption'] },
])(
  'leaves out what a label of $width × $height has no room for',
  async ({ width, height, shown }) => {
    await loadLabelTools()
    const [, ...placed] = createPrintTestTemplate(width, height)
    expect(placed.slice(4).map(({ id }) => id.replace('test_', ''))).toEqual(shown)
    const overlaps = placed.filter((one, index) =>
      placed.slice(index + 1).some((other) => rectsIntersect(one, other)),
    )
    expect(overlaps).toEqual([])
  },
)
