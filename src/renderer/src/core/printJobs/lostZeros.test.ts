import { expect, it } from 'vitest'
import { newElement } from '../templates/newElement'
import { orderProject } from '@/testing/orderProject'
import { findLostZeros } from './lostZeros'
import { labelSourceOf } from './labelSource'
import { planLabels } from './planLabels'

const WHOLE = '614141007349'
it.each([
  { name: 'all have lost it', codes: ['36000291452', '12345678905'], lost: [2, 3] },
  { name: 'one among whole numbers', codes: [WHOLE, '36000291452', WHOLE], lost: [3] },
  {
    name: 'numbers without check digits, of which one ends in it by chance',
    codes: ['36000291452', '36000291453', '36000291454'],
    lost: [],
  },
  { name: 'whole numbers', codes: [WHOLE], lost: [] },
  { name: 'rounded', codes: ['6.90123E+12', 'A1E+5'], lost: [2] },
])('$name', ({ codes, lost }) => {
  const { sheet, printConfig, label } = orderProject(codes.map((code) => ['衬衫', code, '1']))
  const columnBinding = { columnKey: 'B', columnName: '条码' }
  const code = newElement('barcode', { x: 1, y: 1 }, { columnBinding }, [])
  code.barcode!.symbology = 'upca'
  const source = labelSourceOf(sheet, printConfig, { elements: [code], label })
  const plan = planLabels(source, new Date(), { pageLayout: () => ({ cols: 1, rows: 1 }) })
  const rows = findLostZeros(plan).flatMap((found) => found.codes.map((row) => row.rowNumber))
  expect(rows).toEqual(lost)
})
