/*
 * Runs the progress reading on a real store over a stubbed api, through syncs, failures and
 * changes of task. It is one long test in which each step builds on the state left by the one
 * before. `printed` grows with each `syncAt`, so a figure on screen tells which reading it came
 * from.
 */
import { createPinia, setActivePinia } from 'pinia'
import { expect, it, onTestFinished, vi } from 'vitest'
import { effectScope, nextTick } from 'vue'
import { fail, ok } from '@bridge/cloud/cloudResult'
import { signedIn } from '@/stores/cloud/testing/signedIn'
import { useCloud } from '@/stores/cloud/useCloud'
import { useTaskProgress } from './useTaskProgress'

it('follows each sync, and keeps the figures of a task where a later reading fails', async () => {
  const office = signedIn('admin', ['tasks.view_progress'])
  let sync = (_state: typeof office) => {}
  let printed = 1
  let readings = 0
  let recordsArrive = Promise.resolve()
  const failing = { progress: false, records: false }
  const ignored = () => () => {}
  vi.stubGlobal('api', {
    cloud: {
      getState: async () => office,
      // Keeps the store's listener, so that the test can send new states itself.
      onStateChanged: (listener: typeof sync) => (sync = listener),
      onIdentityChanged: ignored,
      onTaskEvent: ignored,
      distributions: { onSharedEvent: ignored },
      listTasks: async () => ok(['a', 'b'].map((id) => ({ id, name: id, publishedAt: '' }))),
      getProgress: async (id: string) => {
        readings++
        return failing.progress ? fail('INTERNAL_ERROR') : ok({ id, printed })
      },
      listPrintRecords: async () => {
        await recordsArrive
        return failing.records ? fail('FORBIDDEN') : ok({ items: [printed] })
      },
    },
  })
  setActivePinia(createPinia())
  const cloud = useCloud()
  await cloud.start()
  await cloud.refreshTasks()
  // The watchers need an owner outside a component; stopping it ends them even when the test
  // fails.
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  const { taskId, report } = scope.run(useTaskProgress)!
  // A report that is still null reads as no progress, no records and no error.
  const shown = () => {
    const { progress, records = [], error = '' } = report.value ?? {}
    return [progress, ...records, error !== '']
  }
  const figures = (id: string, pieces: number) => ({ id, printed: pieces })
  await expect.poll(shown).toEqual([figures('a', 1), 1, false])

  async function syncAt(time: string) {
    const before = shown()
    printed++
    sync({ ...office, lastSyncedAt: time })
    await nextTick()
    // The watcher has run by now and the reading is under way, yet the old figures must stay until
    // it ends.
    expect(shown()).toEqual(before)
    // A timer fires after the pending promise callbacks, so the stubbed answers are in by then.
    await new Promise((resolve) => setTimeout(resolve))
  }
  await syncAt('1')
  expect(shown()).toEqual([figures('a', 2), 2, false])
  failing.progress = true
  await syncAt('2')
  // `printed` is 3: the records show it, while the failed progress stays at 2.
  expect(shown()).toEqual([figures('a', 2), 3, true])
  Object.assign(failing, { progress: false, records: true })
  await syncAt('3')
  expect(shown()).toEqual([figures('a', 4), 3, true])
  // The program syncs at each refusal. That must not bring the next one.
  await syncAt('4')
  // `printed` is 5, but this sync only cleared the mark of the refusal and read nothing.
  expect(shown()).toEqual([figures('a', 4), 3, true])
  await syncAt('5')
  // With the mark gone this sync reads again and gets 6, and is refused the records once more.
  expect(shown()).toEqual([figures('a', 6), 3, true])

  taskId.value = 'b'
  expect(report.value).toBeNull()
  // Nothing was read for b earlier, so the refused records leave an empty list, not those of a.
  await expect.poll(shown).toEqual([figures('b', 6), true])

  // Nor may it while the rest of the answer is on its way.
  let arrive = () => {}
  recordsArrive = new Promise((resolve) => (arrive = resolve))
  taskId.value = 'a'
  await nextTick()
  // The reading of a has begun and waits for its records, so the two syncs must not start another.
  const before = readings
  for (const time of ['6', '7']) {
    sync({ ...office, lastSyncedAt: time })
    await nextTick()
  }
  expect(readings).toBe(before)
  arrive()
  await expect.poll(shown).toEqual([figures('a', 6), true])
})
