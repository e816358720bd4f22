/*
 * Runs the automatic update over small tag projects and checks ticks, prices and quantities row by
 * row. `plan` stamps the products with a time derived from the data version, and `written` demands
 * a plan that writes and renders its rows as short lines. Apart from the refusals at the end, each
 * test feeds a resulting project into a further call, since the link and the marker stored in it
 * decide what the next version may change.
 */
import { expect, it } from 'vitest'
import {
  garment,
  garments,
  PRICE,
  QUANTITY,
  rowOf,
  SKU,
  SUPPLIERS,
  tagProject,
} from '@tests/productData/catalogue'
import type { Product } from '@tests/productData/productServer'
import type { Project } from '../document/records'
import { planProductAutoSync } from './autoSyncPlan'

const [, second = ''] = SUPPLIERS

/** Each data version changes all products. */
function plan(project: Project, products: Product[], supplier: string | null, dataVersion = '1') {
  // Version 2 is a day later than version 1, which lets a test play a computer that is behind. The
  // pattern has room for one digit.
  const dataTime = `2026-01-0${dataVersion}`
  const remote = products.map((product) => ({ ...rowOf(product), updatedAt: dataTime }))
  return planProductAutoSync({
    project,
    remote,
    supplier,
    dataVersion,
    dataTime,
    now: 'now',
    // A fixed id will do, as no call here adds more than one row.
    newRowId: () => 'new',
  })
}

function written(...request: Parameters<typeof plan>) {
  const result = plan(...request)
  // Narrows the type for the lines below and puts the unexpected kind into the failure message.
  if (result.kind !== 'write') throw new Error(result.kind)
  const lines = result.project.sheet.rows.map(
    ({ checked, cells }) =>
      `${checked ? '✓' : '·'} ${cells[SKU]} ${cells[PRICE]} ${cells[QUANTITY]}`,
  )
  return { ...result, lines }
}

it('takes the texts at a first binding, and afterwards keeps what the user typed', () => {
  // The old price gives way to 199 because nothing was taken before, while the quantity 7 stays.
  // The row `样品` matches no product and keeps its tick and its blanks.
  const file = tagProject([{ ...garment(0), retail_price: '旧', print_qty: '7' }, { sku: '样品' }])
  file.sheet.columns[PRICE]!.name = '零售价 （元） '
  const before = structuredClone(file)
  const first = written(file, garments(2), null)
  expect(first).toMatchObject({
    lines: ['✓ 1070000-0 199 7', '✓ 样品  ', '· 1070000-1 199 1'],
    added: 1,
    modified: 1,
    unchecked: 0,
  })
  expect(file).toEqual(before)
  expect(plan(first.project, garments(2), null).kind).toBe('unchanged')

  first.project.sheet.rows[0]!.cells[PRICE] = '特价'
  // The source goes from 199 to 259 and to a quantity of 3: the typed price stays, the untouched
  // one follows, and neither quantity moves.
  const dearer = garments(2).map((product) => ({ ...product, retail_price: '259', print_qty: '3' }))
  expect(written(first.project, dearer, null, '2').lines).toEqual([
    '✓ 1070000-0 特价 7',
    '✓ 样品  ',
    '· 1070000-1 259 1',
  ])
})

it('unticks the products of other suppliers when the scope narrows', () => {
  const { project } = written(tagProject([garment(0), garment(4)]), [garment(0), garment(4)], null)
  // Of the six garments only 1070001-0 and 1070001-1 are in scope: the first keeps its tick, the
  // second comes in without one.
  expect(written(project, garments(6), second)).toMatchObject({
    lines: ['· 1070000-0 199 1', '✓ 1070001-0 199 1', '· 1070001-1 199 1'],
    unchecked: 1,
  })
})

it('keeps what was typed when the file is bound to a supplier, and takes what came meanwhile', () => {
  const both = [garment(0), garment(4)]
  const { project } = written(tagProject(both), both, null)
  for (const row of project.sheet.rows) row.cells[1] = '我的品名'
  const dearer = both.map((product) => ({ ...product, retail_price: '259' }))
  const narrowed = written(project, dearer, second, '2')
  // The version is the same as before, so the changed supplier alone causes this write. The first
  // row catches up from 199 to 259 but does not get its tick back.
  const widened = written(narrowed.project, dearer, null, '2')
  expect([narrowed.lines, widened.lines]).toEqual([
    ['· 1070000-0 199 1', '✓ 1070001-0 259 1'],
    ['· 1070000-0 259 1', '✓ 1070001-0 259 1'],
  ])
  expect(widened.project.sheet.rows.map(({ cells }) => cells[1])).toEqual(['我的品名', '我的品名'])
})

it('unticks a deleted product once, and once more after it has come back', () => {
  let { project } = written(tagProject(garments(1)), garments(1), null)
  const ticks = [[], [], garments(1), []].map((products, index) => {
    // The user ticks the row again before each version. Only the step from listed to missing takes
    // the tick, at versions 2 and 5; at version 3 the product is still missing and the tick stays.
    project.sheet.rows[0]!.checked = true
    ;({ project } = written(project, products, null, `${index + 2}`))
    return project.sheet.rows[0]?.checked
  })
  expect(ticks).toEqual([false, true, true, false])
})

it('is never taken back to older data by a computer that is behind', () => {
  const dearer = garments(3).map((product) => ({ ...product, retail_price: '259' }))
  const { project, lines } = written(tagProject(garments(2)), dearer, null, '2')
  for (const supplier of [null, SUPPLIERS[0] ?? '']) {
    // Each round starts from the sheet of version 2, once with the same scope and once with a new
    // one, because a change of scope has its own step that replaces texts.
    expect(written(project, garments(2), supplier, '1').lines).toEqual(lines)
  }
})

it('keeps a price that was typed before the source had it', () => {
  let { project } = written(tagProject(garments(1)), garments(1), null)
  project.sheet.rows[0]!.cells[PRICE] = '159'
  // The source first agrees with the typed 159 and then returns to 199; the sheet must not go
  // along.
  for (const [index, retail_price] of ['159', '199'].entries()) {
    ;({ project } = written(project, [{ ...garment(0), retail_price }], null, `${index + 2}`))
  }
  expect(project.sheet.rows[0]?.cells[PRICE]).toBe('159')
})

// `cloud: null` and `sharedLink: 0` are refused because the key counts and not its value. One
// product without a supplier is enough for `missing-suppliers`, although the other one is in
// scope.
it.each([
  ['invalid', { cloud: null }, garments(1), null],
  ['invalid', { sharedLink: 0 }, garments(1), null],
  ['invalid', { sheet: { ...tagProject([]).sheet, columns: [] } }, garments(1), null],
  ['missing-suppliers', {}, [garment(4), { sku: 'a' }], second],
  ['supplier-not-found', {}, garments(1), second],
])('answers %s for %j', (kind, more, products, supplier) => {
  expect(plan({ ...tagProject([]), ...more }, products, supplier)).toEqual({ kind })
})
