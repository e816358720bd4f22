/*
 * Runs the automatic switch of a shared template on an opened printer page, with blockers that the
 * tests set by hand. The helper leaves revision 1 open while a newer one is known; a case then
 * asks for a check and looks at which revision is open afterwards. Two cases leave the check
 * aside: one calls the project's own switch while printing is reported, the other goes through the
 * question that comes before an old revision is printed.
 */
import { expect, it, onTestFinished } from 'vitest'
import { effectScope } from 'vue'
import { MOCK_IDS } from '@main/services/cloud/demo/fixtures/fixedValues'
import { useSharedTemplates } from '../cloud/sharedTemplates'
import { openPrinterPage } from '../project/testing/openPrinterPage'
import { reportPrinting } from '../ui/activityStore'
import { useSharedPrintQuestion } from './sharedPrintQuestion'
import { useSharedAutoSwitchState } from './sharedUpdateState'
import { useSharedAutoSwitch } from './useSharedAutoSwitch'

type Blocker = 'printing' | 'editing' | 'previewOpen' | 'dialogOpen'

/** The first revision is open, the newest is at hand, and a dialog holds the switch up. */
async function openOutdated() {
  const opened = await openPrinterPage()
  const { project } = opened
  // The first call names no revision and the second asks for revision 1, so the project ends on
  // the older one. staysWith compares with that number.
  await project.openCloudDistribution(MOCK_IDS.distributionRevised)
  await project.openCloudDistribution(MOCK_IDS.distributionRevised, 1)
  await useSharedTemplates().refresh()

  // The composable checks as soon as it is set up. Without a blocker at that moment it could
  // switch before the test has begun.
  let blocker: Blocker | null = 'dialogOpen'
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  const { evaluate } = scope.run(() =>
    useSharedAutoSwitch({
      // The getters read the variable anew, so a changed blocker counts from the next check on.
      // The interval of an hour keeps the timer from adding checks of its own.
      printing: () => blocker === 'printing',
      editing: () => blocker === 'editing',
      previewOpen: () => blocker === 'previewOpen',
      dialogOpen: () => blocker === 'dialogOpen',
      intervalMs: 3_600_000,
    }),
  )!

  /** Answers whether the first revision is still open. */
  async function staysWith(present: Blocker | null): Promise<boolean> {
    // A check that has just begun would swallow this one.
    await new Promise((resolve) => setImmediate(resolve))
    blocker = present
    await evaluate()
    return project.sharedTemplate?.openedRevision === 1
  }
  return { ...opened, staysWith }
}

it('switches when the last blocker has gone and the typed quantities are cleared', async () => {
  const { project, typeQuantity, staysWith } = await openOutdated()
  // The blocker's name is part of the compared pair, so that a failure tells which one did not
  // hold.
  for (const blocker of ['printing', 'editing', 'previewOpen', 'dialogOpen'] as const) {
    expect([blocker, await staysWith(blocker)]).toEqual([blocker, true])
  }
  typeQuantity('77')
  // Nothing blocks any more, but the typed 77 counts as pending work: the revision stays, and the
  // shared state shows the reason.
  expect([await staysWith(null), useSharedAutoSwitchState().pendingWork]).toEqual([true, true])
  typeQuantity('0')
  expect([await staysWith(null), useSharedAutoSwitchState().pendingWork]).toEqual([false, false])
  expect(project.warnings).toEqual([expect.stringContaining('已自动更新到第')])
})

it('leaves a revision to the user once its switch has failed', async () => {
  const { page, project, typeQuantity, staysWith } = await openOutdated()
  page.during('cloud:distributions:openShared', () => typeQuantity('0'))
  // The first check tries, fails and notes the update's key; the second finds the key and does not
  // try again. The direct call below does not pass through that memory, so it can still succeed.
  expect([await staysWith(null), await staysWith(null)]).toEqual([true, true])
  expect(await project.switchSharedTemplateToLatest()).toEqual({ ok: true })
})

it('stays with a revision whose labels are coming out', async () => {
  const { project } = await openOutdated()
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  scope.run(() => reportPrinting(() => true))
  expect(await project.switchSharedTemplateToLatest()).toEqual({
    ok: false,
    code: 'REVISION_PRINTING',
  })
})

it('asks about the old revision until the user has chosen to print it', async () => {
  await openOutdated()
  const question = useSharedPrintQuestion()
  const printed: string[] = []
  // A cancelled question must not run its callback and must be asked again the next time. Once the
  // user keeps the old version, the held callback runs, and the last call answers false because
  // nothing is held up any more.
  question.holdForSharedUpdate(() => printed.push('cancelled'))
  question.cancel()
  question.holdForSharedUpdate(() => printed.push('kept'))
  question.keepOldVersionAndPrint()
  expect([printed, question.holdForSharedUpdate(() => {})]).toEqual([['kept'], false])
})
