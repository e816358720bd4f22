import { expect, it, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { loggedJob } from '@/core/printLogs/testing/loggedJob'
import { byRole, mountComponent } from '@/testing/mountComponent'
import ReprintDialog from './ReprintDialog.vue'

it.each([
  { keys: '12', quantities: [12] },
  { keys: '7{Backspace}{Tab}', quantities: [0] },
  { keys: '7{Backspace}5', quantities: [5] },
  { keys: '105{Home}{Delete}2', quantities: [205] },
  { keys: '2.9', quantities: [2] },
  { keys: '0{Tab}', quantities: [] },
  { keys: '{Backspace}{Tab}', quantities: [] },
])('ticks a row by a number above 0 alone: $keys', async ({ keys, quantities }) => {
  const log = loggedJob()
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
  await userEvent.tripleClick(page.getByRole('spinbutton').first())
  await userEvent.keyboard(keys)
  byRole('reprint-confirm').click()
  const selections = onConfirm.mock.calls.flatMap(([request]) => request.selections)
  expect(selections.map(({ quantity }) => quantity)).toEqual(quantities)
})
