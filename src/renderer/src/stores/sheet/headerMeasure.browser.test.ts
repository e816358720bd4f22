/*
 * Checks in a browser, with the page's own styles loaded, that column widths follow the measured
 * text. One test draws a header itself and compares the two widths, the other imports rows and
 * looks at the columns that came with them.
 */
import { expect, it } from 'vitest'
import '@/styles/index.css'
import { openSheet } from './testing/openSheet'

const PADDING_AND_FILTER_BUTTON = 31

it('widens columns that nobody resized to their headers, as wide as the grid draws them', () => {
  const header = document.createElement('span')
  header.textContent = '商品条码编号'
  header.style.font = 'var(--xl-weight-header) var(--xl-font-header) var(--xl-font-family)'
  document.body.append(header)
  const drawnWidth = header.getBoundingClientRect().width
  header.remove()

  // One header for each case: a short one stays at 65, one of 99 characters stops at 400, and the
  // one between shows the measured width.
  const { store } = openSheet(['a', '商品条码编号', '长'.repeat(99)])
  const [short, fitted, long] = store.columns.map(({ width }) => width)
  expect([short, long]).toEqual([65, 400])
  expect(Math.abs((fitted ?? 0) - drawnWidth - PADDING_AND_FILTER_BUTTON)).toBeLessThan(1.5)

  // One pixel away from the 65 of an untouched column is enough: setSheet then leaves the width
  // alone, even under the longest header.
  const resized = store.getSheet().columns.map((column) => ({ ...column, width: 66 }))
  store.setSheet({ ...store.getSheet(), columns: resized })
  expect(store.columns.map(({ width }) => width)).toEqual([66, 66, 66])
})

it('widens the new columns of an import to their texts', () => {
  const { store } = openSheet(['款号'])
  const rows = [
    ['A1', '短', '浙江省杭州市余杭区良渚街道 18 号'],
    ['A2', '短', ''],
  ]
  store.importRows('append', ['款号', '颜色', '地址'], rows)
  const [styleNo, colour, address] = store.columns.map(({ width }) => width)
  expect([styleNo, colour]).toEqual([65, 65])
  expect(address).toBeGreaterThan(150)
})
