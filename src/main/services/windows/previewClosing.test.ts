import { afterEach, beforeEach, expect, it } from 'vitest'
import { jobResult } from '@bridge/testing/jobResult'
import { openProgram } from '../testing/openProgram'

const printed = async () => ({ success: true as const, failureReason: null })
const print = {
  listPrinters: async () => [],
  printRaster: printed,
  printSilent: printed,
  printWithDialog: printed,
}

let run: ReturnType<typeof openProgram>
beforeEach(async () => {
  run = openProgram({ print })
  await run.ask(run.preview, 'print:raster', '<p>', 'TSC', { width: 5000, height: 5000 }, [1])
})
afterEach(() => run.end())

it("hands the user's close to a page that prints, and closes once that hangs", () => {
  run.preview.close()
  expect([run.preview.isDestroyed(), run.preview.sent]).toEqual([
    false,
    [{ channel: 'window:closeRequested', payload: undefined }],
  ])
  run.preview.emit('unresponsive')
  expect(run.preview.isDestroyed()).toBe(true)
})

it.each([
  {
    name: 'that has reported its job',
    act: () => run.ask(run.preview, 'preview:jobResult', jobResult).then(() => run.preview.close()),
  },
  { name: 'that hangs', act: () => run.preview.emit('unresponsive') && run.preview.close() },
  {
    name: 'that is dead',
    act: () => run.preview.emit('pageGone', { reason: 'crashed', exitCode: 1 }),
  },
  { name: 'that the program closes', act: () => run.ask(run.main, 'window:close', 'preview') },
])('does not wait for a page $name', async ({ act }) => {
  await act()
  expect([run.preview.isDestroyed(), run.preview.sent]).toEqual([true, []])
})
