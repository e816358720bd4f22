import { expect, it } from 'vitest'
import { startSheetFileTask } from './startSheetFileTask'

const INPUT = { fileName: 'a.csv', bytes: new TextEncoder().encode('款号\n007\n'), options: {} }

/** A worker whose script cannot be loaded. */
class BrokenWorker extends EventTarget {
  isEnded = false
  postMessage() {
    const event = Object.assign(new Event('error', { cancelable: true }), { message: 'blocked' })
    this.dispatchEvent(event)
  }
  terminate() {
    this.isEnded = true
  }
}

it.each([
  {
    name: 'cannot be created',
    createWorker: () => {
      throw new Error('forbidden')
    },
    reason: /forbidden/,
  },
  {
    name: 'cannot load its script',
    createWorker: () => new BrokenWorker() as EventTarget as Worker,
    reason: /blocked/,
  },
])('does the work itself when a worker $name', async ({ createWorker, reason }) => {
  const reasons: string[] = []
  const onWorkerUnavailable = (text: string) => void reasons.push(text)
  const task = startSheetFileTask('parse', INPUT, { createWorker, onWorkerUnavailable })
  expect(await task.promise).toMatchObject({ columns: [{ name: '款号' }], rows: [['007']] })
  expect(reasons).toEqual([expect.stringMatching(reason)])
})

it('can still be cancelled then', async () => {
  const task = startSheetFileTask('parse', INPUT, {
    createWorker: () => new BrokenWorker() as EventTarget as Worker,
    onWorkerUnavailable: () => task.cancel(),
  })
  await expect(task.promise).rejects.toThrow('导入已取消')
})
