import { expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import type { PrintLog } from '@/core/document/records'
import { loggedJob } from '@/core/printLogs/testing/loggedJob'
import { byRole, mountComponent } from '@/testing/mountComponent'
import ReprintDialog from './ReprintDialog.vue'

/** Answers what is confirmed: the rows and their quantities. */
function openReprint(log: PrintLog) {
  const onConfirm = vi.fn()
  mountComponent(ReprintDialog, {
    log,
    logs: [log],
    rows: log.rowIds.map((id) => ({ id, cells: [id] })),
    columns: [{ key: 'A', name: '条码', width: 90, isBlank: false }],
    templates: [{ id: 'tag', name: '吊牌', createdAt: '', updatedAt: '', elements: [] }],
    metaUpdatedAt: log.startedAt,
    onConfirm,
  })
  return () => {
    byRole('reprint-confirm').click()
    return onConfirm.mock.calls.flatMap(([request]) => request.selections)
  }
}

it.each([
  { keys: '12', quantities: [12] },
  { keys: '7{Backspace}{Tab}', quantities: [0] },
  { keys: '7{Backspace}5', quantities: [5] },
  { keys: '105{Home}{Delete}2', quantities: [205] },
  { keys: '2.9', quantities: [2] },
  { keys: '0{Tab}', quantities: [] },
  { keys: '{Backspace}{Tab}', quantities: [] },
])('ticks a row by a number above 0 alone: $keys', async ({ keys, quantities }) => {
  const confirmed = openReprint(loggedJob())
  await userEvent.tripleClick(page.getByRole('spinbutton').first())
  await userEvent.keyboard(keys)
  expect(confirmed().map(({ quantity }) => quantity)).toEqual(quantities)
})

it('takes the keyboard on to rows that are not drawn yet', async () => {
  const rowIds = Array.from({ length: 100 }, (_, index) => `${index}`)
  const confirmed = openReprint(loggedJob({ rowIds, rowQuantities: rowIds.map(() => 1) }))
  await userEvent.click(page.getByRole('spinbutton').first())
  await userEvent.keyboard('{Tab}{Tab}'.repeat(98) + '7{Tab}{Tab}8')
  expect(confirmed()).toMatchObject([
    { rowId: '98', quantity: 7 },
    { rowId: '99', quantity: 8 },
  ])
})

it('scrolls by the wheel, and lets no key change a row that it has taken away', async () => {
  const rowIds = Array.from({ length: 100 }, (_, index) => `${index}`)
  const confirmed = openReprint(loggedJob({ rowIds, rowQuantities: rowIds.map(() => 1) }))
  const quantity = page.getByRole('spinbutton').first()
  async function wheelAway() {
    await userEvent.wheel(quantity, { delta: { y: 100 } })
    await expect.poll(() => document.activeElement?.tagName).not.toBe('INPUT')
  }
  await userEvent.tripleClick(quantity)
  await userEvent.keyboard('15')
  await wheelAway()
  await userEvent.keyboard('7')
  await userEvent.click(page.getByRole('checkbox').nth(1))
  await wheelAway()
  await userEvent.keyboard(' ')
  expect(confirmed()).toMatchObject([
    { rowId: '0', quantity: 15 },
    { rowId: '1', quantity: 1 },
  ])
})
