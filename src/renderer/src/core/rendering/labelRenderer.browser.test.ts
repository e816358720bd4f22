/*
 * Draws small labels in a real browser and compares their markup and the issues they report.
 * `elementOf` makes an element from the template defaults and a few changes; `draw` renders a
 * label of such elements and takes off the outer div, so that a test sees just what the elements
 * add.
 */
import { beforeAll, describe, expect, it } from 'vitest'
import { newElement, type ElementInit } from '../templates/newElement'
import type { ElementType, LabelElement, ShapeStyle, TextStyle } from '../document/records'
import { renderLabel } from './labelRenderer'
import { loadLabelTools } from './labelTools'

// Drawing a text measures it, which throws until the fonts of labels have been waited for.
beforeAll(loadLabelTools)

/** One dot. */
const PNG =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABAQAAAAA3bvkkAAAACklEQVR42mNgAAAAAgAB5Sfe/AAAAABJRU5ErkJggg=='
const label = { width: 50, height: 30 }
const columns = [{ key: 'A', name: '品名', width: 65, isBlank: false }]

/**
 * The styles are partial, so a test names just the setting that it is about.
 */
interface Change extends Partial<Omit<LabelElement, 'text' | 'shape'>> {
  text?: Partial<TextStyle>
  shape?: Partial<ShapeStyle>
}

function elementOf(type: ElementType, init: ElementInit, change: Change = {}): LabelElement {
  // The defaults carry two traps: 1.005 has to be rounded to 1.01mm, and the angle brackets of the
  // name have to be escaped.
  const element = newElement(type, { x: 1.005, y: 2 }, { name: '名<1>', ...init }, [])
  const { text, shape, ...fields } = change
  // Styles are merged field by field, and just where the element has one: a text change given for
  // a rectangle has no effect.
  return {
    ...element,
    ...fields,
    ...(element.text && { text: { ...element.text, ...text } }),
    ...(element.shape && { shape: { ...element.shape, ...shape } }),
  }
}

function draw(...elements: LabelElement[]) {
  // The one cell is empty, so an element bound to the column has no content.
  const { html, issues } = renderLabel({ elements, columns, row: { id: 'r', cells: [''] }, label })
  // `content` is undefined when the outer div does not match, and also when the markup holds a
  // line break, which the dot does not accept.
  const [, content] = /^<div class="label" style="[^"]+">(.*)<\/div>$/.exec(html) ?? []
  return { content, issues: issues.map(({ kind, detail }) => `${kind}: ${detail}`) }
}

it('draws an empty label at its size', () => {
  const { html } = renderLabel({ elements: [], columns, row: { id: 'r', cells: [] }, label })
  expect(html).toBe(
    '<div class="label" style="position:relative;box-sizing:border-box;width:50mm;height:30mm;' +
      'overflow:hidden;-webkit-print-color-adjust:exact;print-color-adjust:exact"></div>',
  )
})

it('stacks the others in their order around an element of an unknown kind', () => {
  const upper = elementOf('text', { value: '上' }, { zIndex: 2 })
  const lower = elementOf('text', { value: '下' }, { zIndex: 1 })
  // Parsing JSON gets a type past the compiler that it would refuse. The element has no `zIndex`
  // either, which must not upset the order of the other two.
  const unknown: LabelElement = JSON.parse('{ "id": "t", "type": "table", "visible": true }')
  expect(draw(upper, unknown, lower)).toEqual(draw(lower, upper))
})

// A line runs along its longer side, and equal sides count as lying: 10 × 10 becomes 10mm wide and
// 0.2mm high.
describe('the markup of', () => {
  const at = (width: string, height: string) =>
    `position:absolute;box-sizing:border-box;left:1.01mm;top:2mm;width:${width};height:${height}`
  const box = { width: 20, height: 10 }
  it.each([
    {
      name: 'a text',
      element: elementOf('text', { value: 'A & B', ...box }, { text: { letterSpacing: 0.5 } }),
      content:
        `<div style="${at('20mm', '10mm')};display:flex;flex-direction:column;` +
        "justify-content:flex-start;font-family:'Source Han Sans CN';font-size:10pt;" +
        'font-weight:normal;line-height:1.25;color:#000000;overflow:hidden;letter-spacing:0.5pt">' +
        '<div style="text-align:left;white-space:pre">A &amp; B</div></div>',
    },
    {
      name: 'a filled rectangle',
      element: elementOf('rect', box, { shape: { fillColor: '#000000', radius: 1 } }),
      content: `<div style="${at('20mm', '10mm')};border:0.2mm solid #000000;background:#000000;border-radius:1mm"></div>`,
    },
    {
      name: 'a line as high as wide',
      element: elementOf('line', { width: 10, height: 10 }),
      content: `<div style="${at('10mm', '0.2mm')};background:#000000"></div>`,
    },
    {
      name: 'a dashed upright line',
      element: elementOf('line', { width: 1, height: 10 }, { shape: { strokeStyle: 'dashed' } }),
      content: `<div style="${at('0.2mm', '10mm')};border-left:0.2mm dashed #000000"></div>`,
    },
    {
      name: 'a picture',
      element: elementOf('image', { ...box, image: { dataUrl: PNG } }),
      content: `<img src="${PNG}" alt="名&lt;1&gt;" style="${at('20mm', '10mm')};object-fit:contain;object-position:top left">`,
    },
  ])('$name', ({ element, content }) => {
    // The empty list matters as much as the markup: designs that can be printed as they are must
    // raise no issue.
    expect(draw(element)).toEqual({ content, issues: [] })
  })
})

// The first picture fails by its type. The second is as short as the valid one but claims 4096 ×
// 4096 = 16,777,216 dots in its head, more than the 4,000,000 allowed.
it.each([
  { name: 'another kind', dataUrl: 'data:image/jpeg;base64,/9j/' },
  { name: '4096 × 4096 dots', dataUrl: PNG.replace('UgAAAAEAAAAB', 'UgAAEAAAABAA') },
])('draws nothing for a picture of $name', ({ dataUrl }) => {
  expect(draw(elementOf('image', { image: { dataUrl } }))).toEqual({ content: '', issues: [] })
})

it('leaves a text out whose box has no width, without a word', () => {
  const { content, issues } = draw(elementOf('text', { value: 'A', width: 0 }))
  // The box is still drawn with an empty inner div, and no truncation is reported.
  expect([content?.endsWith('"></div></div>'), issues]).toEqual([true, []])
})

it('draws the higher element over the lower one, and equal ones in template order', () => {
  // The texts 第0, 第1 and 第2 get the levels 2, 1 and 1. The two equal ones keep their order, and 第0
  // is drawn last, on top.
  const texts = [2, 1, 1].map((zIndex, index) =>
    elementOf('text', { value: `第${index}`, width: 30 }, { zIndex }),
  )
  expect(draw(...texts).content?.match(/第\d/g)).toEqual(['第1', '第2', '第0'])
})

describe('an empty text', () => {
  const column = { columnKey: 'A', columnName: '品名' }
  it.each([
    { emptyBehavior: 'hide', content: /^$/ },
    { emptyBehavior: 'blank', content: /^<div style="[^"]+"><\/div>$/ },
    { emptyBehavior: 'placeholder', content: />品名</ },
  ] as const)('can $emptyBehavior, and still tells of its colour', ({ emptyBehavior, content }) => {
    const source = { mode: 'column', ...column, prefix: '名：', suffix: '', emptyBehavior } as const
    const text = elementOf('field', { width: 30 }, { source, text: { color: '#FF0000' } })
    const drawn = draw(text)
    expect(drawn.content).toMatch(content)
    // The colour is reported even for a hidden element, so checking the style must not depend on
    // there being content.
    expect(drawn.issues).toEqual(['color-forced: color 为 #FF0000，已强制改为 #000000'])
  })
})

describe('of what the edge cuts, texts are told: ', () => {
  const text = (x: number, y: number, width = 20) =>
    elementOf('text', { value: '¥1299', width, height: 6 }, { x, y })
  const shape = (type: 'rect' | 'line' | 'image', x: number, more: Change = {}) =>
    elementOf(type, { width: 60, height: 5 }, { x, ...more })
  // At x = 43 the label has 7 mm left, enough for ¥12. At y = 27.5 the lower edge cuts through the
  // whole line, so no character comes out whole. The box 90 mm wide leaves the label, but its text
  // does not. Shapes and pictures raise no issue wherever they stand.
  it.each([
    { element: text(43, 5), issues: ['beyond-edge: 「¥1299」超出标签边缘，完整打出的只有「¥12」'] },
    { element: text(5, 27.5), issues: ['beyond-edge: 「¥1299」超出标签边缘，打不完整'] },
    { element: text(5, 50), issues: ['beyond-edge: 「¥1299」超出标签边缘，打不完整'] },
    { element: text(5, 5, 90), issues: [] },
    { element: shape('rect', 10), issues: [] },
    { element: shape('line', 51), issues: [] },
    { element: shape('image', 47, { image: { dataUrl: PNG } }), issues: [] },
  ])('$element.type at $element.x, $element.y: $issues', ({ element, issues }) => {
    expect(draw(element).issues).toEqual(issues)
  })
})

it('tells what the printer cannot do and where the text was cut', () => {
  // Colours are judged by their spelling: `black` is reported although it is the same colour as
  // #000000.
  const thin = elementOf('rect', {}, { shape: { strokeWidth: 0.1, fillColor: 'black' } })
  // No character fits into 0.1 mm, so just the ellipsis is left of the text.
  const long = elementOf('text', { value: '羽绒服\n'.repeat(99), width: 0.1, height: 9 })
  // The order counts too: issues follow the elements, and within the rectangle the stroke comes
  // before the fill.
  expect(draw(thin, long).issues).toEqual([
    'stroke-too-thin: 线宽 0.1mm 低于最小可打印线宽 0.2mm，已按 0.2mm 输出',
    'color-forced: fillColor 为 black，已强制改为 #000000',
    `text-truncated: 「${'羽绒服\n'.repeat(99)}」在 0.1mm × 9mm 的框内放不下，已截断为「…」`,
  ])
})

describe('the name of a font adds nothing to the style', () => {
  // HTML reads `&#39` as a quote even without a semicolon. A plain quote ends the CSS string, a
  // backslash would swallow its closing quote, and a line break or form feed breaks it off.
  const hostile = [
    'A&#39&#59position:fixed&#59x:&#39',
    "A';position:fixed;left:0;x:'",
    'A\\',
    'A\n;position:fixed;left:0;x:',
    'A\f;position:fixed;left:0',
  ]
  it.each(hostile)('%j', (fontFamily) => {
    const text = elementOf('text', { value: 'A', width: 30 }, { text: { fontFamily } })
    const page = document.createElement('div')
    // The browser parses the markup, so the test judges the style that takes effect and not its
    // wording.
    page.innerHTML = draw(text).content ?? ''
    const { style } = page.firstElementChild as HTMLElement
    // The font size stands behind the family in the style, so its value shows that the string
    // ended where it should.
    expect([style.position, style.left, style.fontSize]).toEqual(['absolute', '1.01mm', '10pt'])
    // A family that the browser rejected would read as an empty string.
    expect(style.fontFamily).not.toBe('')
  })
})
