/*
 * Checks what reaches the backup when work has to end without a question, and how long the wait
 * for the page lasts. `page.settleWork` sets it off; the first test then reads the backup, and the
 * others use fake timers to watch the wait itself.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { useActivityStore } from '../ui/activityStore'
import { fileWith, openProjectPage } from './testing/openProjectPage'

afterEach(() => void vi.useRealTimers())

it.each([
  { endsJobs: true, kept: 'typed, printed' },
  { endsJobs: false, kept: 'typed' },
])(
  'has in the backup what was being typed, and a job only if it ends: $endsJobs',
  async (given) => {
    const { endsJobs, kept } = given
    const { page, project, sheet } = await openProjectPage()
    await page.put('a.bvkp', fileWith('saved'))
    await project.initialize()
    await project.openProject(page.path('a.bvkp'))
    const { editors, printSources } = useActivityStore()
    const handOver = () => void sheet.setCell(0, 0, 'typed')
    editors.add({ isOpen: () => true, finish: () => {}, handOver })
    // The job counts as printing while it is in `printSources`, so `stop` removes it only after
    // its record is in the cell.
    const job = {
      isPrinting: () => printSources.has(job),
      async stop() {
        // The job ends with what has been sent, and is booked a little later.
        await Promise.resolve()
        sheet.setCell(0, 0, `${sheet.rows[0]?.cells[0]}, printed`)
        printSources.delete(job)
      },
    }
    printSources.add(job)

    await page.settleWork({ endsJobs })
    const backup = await api.autosave.read(project.filePath)
    // The first backup holds 'typed'. Only an ended job leads to a second one, with 'typed,
    // printed'.
    expect(backup.ok && JSON.parse(backup.data).sheet.rows[0].cells).toEqual([kept])
    expect(printSources.has(job)).toBe(!endsJobs)
    // The work goes to the backup alone; the project's file stays as it was saved.
    expect(await page.text('a.bvkp')).toBe(fileWith('saved'))
  },
)

it('waits for no page that has gone', async () => {
  const { page, project } = await openProjectPage()
  await project.initialize()
  project.dispose()
  // Nobody advances this clock, so only the page's going can end the wait, not a time limit.
  vi.useFakeTimers()
  const settled = page.settleWork({ endsJobs: true })
  page.window.emit('pageGone', { reason: 'browser-gone', exitCode: 0 })
  await settled
})

it('waits a few seconds for a page that hangs, and no longer', async () => {
  const { page, project } = await openProjectPage()
  await project.initialize()
  project.dispose()
  vi.useFakeTimers()
  const settled = vi.fn()
  void page.settleWork({ endsJobs: true }).then(settled)
  // Still waiting after 4 seconds, done by 6: the limit lies in between.
  await vi.advanceTimersByTimeAsync(4000)
  expect(settled).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(2000)
  expect(settled).toHaveBeenCalledOnce()
})
