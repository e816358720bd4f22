import { describe, expect, it } from 'vitest'
import type { BarcodeStyle, LabelElement, QrcodeStyle } from '@/core/document/records'
import type { LabelBitmap, LabelDrawing } from '../types'
import { measureBarcode } from './barcode'
import { renderBarcodeElement } from './barcodeElement'
import { renderQrcodeElement } from './qrcodeElement'
import { loadBarcodeEncoder } from './symbolEncoder'

await loadBarcodeEncoder()

// Without text no canvas is needed.
const barcode: BarcodeStyle = {
  format: 'CODE128',
  moduleWidth: 2,
  barHeight: 10,
  showText: false,
  textSize: 8,
  quietZone: 2,
  fit: 'module',
  fontFamily: 'Consolas',
  fontWeight: 'normal',
}
const qrcode: QrcodeStyle = { moduleWidth: 4, ecLevel: 'M', quietModules: 4 }
const widthMm = measureBarcode({ content: 'AB-12', moduleWidth: 2, heightMm: 10 })?.widthMm ?? 0

function elementWith(value: string, change: Partial<LabelElement> = {}): LabelElement {
  return {
    id: 'e1',
    type: 'barcode',
    name: '货号',
    x: 1,
    y: 2,
    width: 40,
    height: 20,
    rotation: 0,
    zIndex: 0,
    locked: false,
    visible: true,
    source: { mode: 'static', value, prefix: 'No.', suffix: '', emptyBehavior: 'placeholder' },
    ...change,
  }
}

function draw(render: (drawing: LabelDrawing) => string) {
  const context = { row: { cells: [] }, columns: [], pieceIndex: 0, rowIndex: 0, today: new Date() }
  const drawing: LabelDrawing = {
    context,
    label: { width: 100, height: 60 },
    issues: [],
    barcodeCache: new Map(),
  }
  const html = render(drawing)
  return { html, issues: drawing.issues.map(({ kind, detail }) => `${kind}: ${detail}`) }
}

describe('a barcode element', () => {
  it('shows its value alone, in the size of the bitmap', () => {
    const { html, issues } = draw((drawing) =>
      renderBarcodeElement(elementWith('AB-12'), barcode, drawing),
    )
    expect(issues).toEqual([])
    expect(html.replace(/base64,[^"]+/, '')).toBe(
      '<img src="data:image/png;" alt="AB-12" style="position:absolute;box-sizing:border-box;' +
        `left:1mm;top:2mm;width:${widthMm}mm;height:10mm;image-rendering:pixelated;display:block">`,
    )
  })

  it.each([
    { name: 'fits a box of exactly its size', box: { width: widthMm, height: 10 }, issues: [] },
    {
      name: 'is one dot wider and higher than its box',
      box: { width: widthMm - 0.125, height: 9.875 },
      issues: [
        'barcode-overflow: 条码实际需要 26.5mm，元素框宽只有 26.38mm',
        'barcode-overflow: 条码实际需要 10mm 高，元素框高只有 9.88mm',
      ],
    },
    {
      name: 'has no room for its narrowest bars',
      box: { width: 10, height: 5 },
      style: { fit: 'stretch' },
      issues: [
        'barcode-overflow: 元素框宽 10mm 放不下这个条码，已按最窄的条打印，实际需要 15.25mm',
      ],
    },
  ] as const)('$name', ({ box, issues, ...rest }) => {
    const style = { ...barcode, ...('style' in rest ? rest.style : {}) }
    const element = elementWith('AB-12', box)
    const label = draw((drawing) => renderBarcodeElement(element, style, drawing))
    expect(label.issues).toEqual(issues)
  })

  it('gives way to its name when the symbology cannot hold the content', () => {
    const { html, issues } = draw((drawing) =>
      renderBarcodeElement(elementWith('羽绒服'), barcode, drawing),
    )
    expect(html).toMatch(/^<div .*font-size:8pt;.*>货号<\/div>$/)
    expect(issues).toEqual([
      'barcode-empty: Code128 条码无法表示「羽绒服」：含有条码无法表示的字符，已用占位文字代替',
    ])
  })

  it('takes a repeated barcode from the cache of its job', () => {
    const known = new Map<string, LabelBitmap>()
    const { html } = draw((drawing) => {
      const cached = { ...drawing, barcodeCache: known }
      renderBarcodeElement(elementWith('AB-12'), barcode, cached)
      for (const key of known.keys()) known.set(key, { dataUrl: 'kept', widthMm: 1, heightMm: 1 })
      return renderBarcodeElement(elementWith('AB-12'), barcode, cached)
    })
    expect(html).toContain('src="kept"')
  })
})

it('compares a QR Code with the shorter side of its box', () => {
  const element = elementWith('TESTQR123', { width: 20, height: 14 })
  const { html, issues } = draw((drawing) => renderQrcodeElement(element, qrcode, drawing))
  expect(html).toContain('width:14.5mm;height:14.5mm')
  expect(issues).toEqual(['qrcode-overflow: 二维码实际需要 14.5mm 见方，元素框只有 14mm'])
})

it.each([
  { emptyBehavior: 'hide', html: /^$/, issues: [] },
  { emptyBehavior: 'blank', html: /^<div style="[^"]+"><\/div>$/, issues: [] },
  {
    emptyBehavior: 'placeholder',
    html: /font-size:6pt;.*>货号</,
    issues: ['qrcode-empty: 二维码内容为空，已用占位文字代替'],
  },
] as const)('an empty QR Code can $emptyBehavior', ({ emptyBehavior, html, issues }) => {
  const source = { mode: 'static', value: '', prefix: 'No.', suffix: '', emptyBehavior } as const
  const element = elementWith('', { source })
  const label = draw((drawing) => renderQrcodeElement(element, qrcode, drawing))
  expect(label.html).toMatch(html)
  expect(label.issues).toEqual(issues)
})
