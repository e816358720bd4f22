import { describe, expect, it } from 'vitest'
import { LABEL_DEFAULTS } from '../document/records'
import {
  checkLayoutWidth,
  computePageGeometry,
  isMultiUp,
  tscRowGeometry,
  type PlacedLayout,
} from './pageGeometry'
import { buildLayoutPrintPage, buildPrintPage } from './printPageBuilder'

const layoutOf = (change: Partial<PlacedLayout>): PlacedLayout => ({
  ...LABEL_DEFAULTS,
  width: 40,
  height: 30,
  ...change,
})

it('makes each label a page of its size, without margins or a break at the end', () => {
  const size = { widthMm: 45, heightMm: 100.125 }
  expect(buildPrintPage(['<i>1</i>', '<i>2</i>'], size, { title: '<标签>' })).toBe(`<!DOCTYPE html>
<html lang="zh-CN" data-fonts="">
<head>
<meta charset="UTF-8">
<title>&lt;标签&gt;</title>
<style>
@page { size: 45mm 100.13mm; margin: 0; }
html, body { margin: 0; padding: 0; background: #FFFFFF; }
html, body, .page, .page * { -webkit-print-color-adjust: exact; print-color-adjust: exact; }
.page { width: 45mm; height: 100.13mm; overflow: hidden; page-break-after: always; break-after: page; }
.page:last-child { page-break-after: auto; break-after: auto; }
@media print { .page { height: 378.4375px; contain: size; } }
</style>
</head>
<body>
<div class="page"><i>1</i></div>
<div class="page"><i>2</i></div>
</body>
</html>
`)
})

it('fills the slots of each sheet and leaves the rest of the last one empty', () => {
  const geometry = computePageGeometry(layoutOf({ cols: 2, gap: 2.345, marginLeft: 1 }))
  const html = buildLayoutPrintPage(['A', 'B', 'C'], geometry)
  const slot = (x: number, label: string) =>
    `<div class="slot" data-slot-x-mm="${x}" data-slot-y-mm="0" data-slot-width-mm="40" ` +
    `data-slot-height-mm="30" style="left:${x}mm;top:0mm">${label}</div>`
  expect(/<body>\n([^]*)\n<\/body>/.exec(html)?.[1]).toBe(
    `<div class="page">${slot(1, 'A')}${slot(43.35, 'B')}</div>\n` +
      `<div class="page">${slot(1, 'C')}</div>`,
  )
  expect(() => buildLayoutPrintPage(['A', 'B'], { ...geometry, slots: [] })).toThrow('排布槽位不足')
})

describe('a sheet', () => {
  it.each([
    {
      name: 'has the gap between rows, too, unless they have their own',
      layout: { cols: 2, rows: 2, gap: 3, marginTop: 5 },
      size: [83, 68],
      last: [43, 38],
    },
    {
      name: 'may have no gap between rows',
      layout: { cols: 2, rows: 2, gap: 3, rowGap: 0 },
      size: [83, 60],
      last: [43, 30],
    },
    {
      name: 'makes the best of odd numbers',
      layout: { cols: 2.5, rows: 0, gap: -1, marginLeft: NaN },
      size: [80, 30],
      last: [40, 0],
    },
  ])('$name', ({ layout, size, last }) => {
    const { widthMm, heightMm, slots } = computePageGeometry(layoutOf(layout))
    expect([widthMm, heightMm]).toEqual(size)
    const slot = slots.at(-1)
    expect([slot?.xMm, slot?.yMm]).toEqual(last)
  })

  it('of a hundred million labels is measured, and filled from its corner', () => {
    const geometry = computePageGeometry(layoutOf({ cols: 10_000, rows: 10_000, gap: 0 }))
    expect(geometry).toMatchObject({ perPage: 1e8, widthMm: 400_000, heightMm: 300_000 })
    expect(buildLayoutPrintPage(['a', 'b'], geometry)).toContain('left:40mm;top:0mm">b')
  })

  it('is one row high for printers that feed row by row', () => {
    const layout = layoutOf({ cols: 3, rows: 4, gap: 0, marginTop: 5 })
    expect(tscRowGeometry(layout)).toMatchObject({ perPage: 3, heightMm: 30 })
    expect([isMultiUp(layout), isMultiUp({ cols: 1, rows: 0 })]).toEqual([true, false])
  })

  it.each([
    { gap: 0, check: { ok: true, rowWidthMm: 104, maxWidthMm: 104 } },
    { gap: 0.5, check: { ok: false, rowWidthMm: 104.5, maxWidthMm: 104 } },
  ])('with a gap of $gap has to fit the printer', ({ gap, check }) => {
    expect(checkLayoutWidth(layoutOf({ width: 52, cols: 2, gap }))).toEqual(check)
  })
})
