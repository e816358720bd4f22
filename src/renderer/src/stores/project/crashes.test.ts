/*
 * Plays random sequences of edits, backups, saves, openings and crashes against the project store.
 * A map of safe content is kept beside it as the model, and after a crash or a completed
 * replacement the first cell must match the model's entry for the project that came up. The random
 * numbers come from a seed, so a failing sequence can be played again.
 */
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { fileNameOf } from '@/core/filePath'
import { seededRandom } from '@/testing/seededRandom'
import { openPage } from '@main/services/testing/openPage'
import { useSheetStore } from '../sheet/sheetStore'
import { sheetOf } from '../sheet/testing/openSheet'
import { useProjectStore } from './projectStore'

const STEPS = 80

// Only intervals are faked, so the test can skip a second at will while promises and file access
// run as usual.
beforeEach(() => void vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] }))
afterEach(() => void vi.useRealTimers())

it.each([1, 2, 3, 4, 5])(
  'whatever was saved, backed up or done a second ago is there again after any crash (%i)',
  async (seed) => {
    const { below, pick } = seededRandom(seed)
    const page = await openPage()
    let project = useProjectStore(setPage())
    let count = 0
    /** The last safe content by file name; the empty name is the project that was never saved. */
    const safe = new Map<string, string>()

    function setPage() {
      const pinia = createPinia()
      setActivePinia(pinia)
      return pinia
    }
    const place = () => fileNameOf(project.filePath ?? '')
    const content = () => useSheetStore().rows[0]?.cells[0] ?? ''
    const anyFile = () => pick([...safe.keys()]) ?? ''
    // The place is compared with itself because the test does not settle which project comes up,
    // only that its content is the safe one. It also names the project when the check fails.
    const expectSafeContent = () =>
      expect([place(), content()]).toEqual([place(), safe.get(place()) ?? ''])

    async function save(work: () => Promise<boolean>) {
      // The work may put another project in place of this one, so what is being saved has to be
      // noted beforehand.
      const before = { isDirty: project.isDirty, place: place(), content: content() }
      const newName = `${++count}.bvkp`
      page.choose(page.path(newName))
      const isDone = await work()
      page.choose()
      if (!isDone || !before.isDirty) return isDone
      // A first save moves the entry from the empty name to the new file, such as 3.bvkp. A
      // project that has a file keeps its name, and the new one goes unused.
      if (before.place === '') safe.delete('')
      safe.set(before.place || newName, before.content)
      return isDone
    }

    /** The user either saves or stays. */
    async function replace(open: () => Promise<boolean>) {
      page.press(below(3) === 0 ? '取消' : '保存', '恢复')
      if (await save(open)) return expectSafeContent()
      // The question about the changes has had them backed up.
      await project.backUpBehind()
      if (project.isDirty) safe.set(place(), content())
    }

    async function crash() {
      project.dispose()
      page.crash()
      project = useProjectStore(setPage())
      const name = anyFile()
      // About half of the starts are asked for a known file, and the others must find their
      // project themselves.
      if (name !== '' && below(2) === 0) {
        page.openRequests.queueAssociatedOpenRequest({ path: page.path(name), startEmpty: false })
      }
      page.press('取消', '恢复')
      await project.initialize()
      expectSafeContent()
    }

    const moves = [
      async () => useSheetStore().setSheet(sheetOf(['货号'], [[`${++count}`]])),
      async () => (await project.autosaveNow()) && safe.set(place(), content()),
      async () => {
        await vi.advanceTimersByTimeAsync(1000)
        // The second that has passed covers the backup of unsaved changes. A clean project adds
        // nothing to the model.
        if (project.isDirty) safe.set(place(), content())
      },
      async () => project.isDirty && save(project.save),
      async () => anyFile() !== '' && replace(() => project.openProject(page.path(anyFile()))),
      async () => replace(project.newProject),
      crash,
    ]
    try {
      await project.initialize()
      for (let step = 0; step < STEPS; step++) await pick(moves)?.()
    } finally {
      project.dispose()
      page.end()
    }
  },
)
