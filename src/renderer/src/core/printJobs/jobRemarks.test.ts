import { expect, it } from 'vitest'
import { scene } from '@/config/scene'
import { orderProject } from '@/testing/orderProject'
import { loadBarcodeEncoder } from '../rendering/barcodes/symbolEncoder'
import { planJob } from './planJob'
import { sourceOf } from './testing/sourceOf'

await loadBarcodeEncoder()

it('names the rows whose quantity prints nothing, once for all templates', () => {
  const rows = ['3', '5打', '', '0', '0.5'].map((quantity) => ['羽绒服', 'SKU-1', quantity])
  const { templates } = orderProject([], ['吊牌', '合格证'])
  const remarksOf = (quantities: string[][], more = {}) => {
    const planning = planJob(sourceOf(quantities, more), new Date())
    return planning.ok && planning.job.plan.remarks
  }
  const { unreadableQuantities } = scene.preview.printProgress
  expect(remarksOf(rows)).toEqual([unreadableQuantities(2, 3)])
  expect(remarksOf(rows, { templates })).toEqual([unreadableQuantities(2, 3)])
  expect(remarksOf(rows.slice(2))).toEqual([unreadableQuantities(1, 4)])
  expect(remarksOf(rows.slice(0, 1))).toEqual([])
})
