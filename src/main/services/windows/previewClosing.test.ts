/*
 * Checks when closing the preview waits for its page: while a job prints and the page still
 * responds. Every test starts with printing on, so each table row names what lifts the wait.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import { openProgram } from '../testing/openProgram'

let run: ReturnType<typeof openProgram>
beforeEach(() => {
  run = openProgram()
  run.program.windows.setPreviewPrinting(true)
})
afterEach(() => run.end())

it("hands the user's close to a page that prints, and closes once that hangs", () => {
  run.preview.close()
  expect([run.preview.isDestroyed(), run.preview.sent]).toEqual([
    false,
    [{ channel: 'window:closeRequested', payload: undefined }],
  ])
  // The close was already handed over, so the hang alone destroys the window.
  run.preview.emit('unresponsive')
  expect(run.preview.isDestroyed()).toBe(true)
})

it.each([
  {
    name: 'that has ended its job',
    act() {
      run.program.windows.setPreviewPrinting(false)
      run.preview.close()
    },
  },
  { name: 'that hangs', act: () => run.preview.emit('unresponsive') && run.preview.close() },
  {
    name: 'that is dead',
    // No close is called here: the crash by itself must end the window.
    act: () => run.preview.emit('pageGone', { reason: 'crashed', exitCode: 1 }),
  },
  { name: 'that the program closes', act: () => run.ask(run.main, 'window:close', 'preview') },
])('does not wait for a page $name', async ({ act }) => {
  await act()
  expect([run.preview.isDestroyed(), run.preview.sent]).toEqual([true, []])
})
