/*
 * Fills one label with 300 elements in a fresh store and times 200 small moves of its first
 * element. The median of these times is held against the length of one frame.
 */
import { createPinia, setActivePinia } from 'pinia'
import { useTemplateStore } from '@/stores/template/templateStore'
import { atMost, median, type BenchResult } from './benchResult'

const ELEMENTS = 300
const EDITS = 200
/** One frame of the screen. */
const LIMIT_MS = 16

/** What the store takes for one edit of a very full label. */
export async function benchTemplateStore(): Promise<BenchResult[]> {
  setActivePinia(createPinia())
  const store = useTemplateStore()
  store.setTemplates([], '')
  store.addElement('text', 1, 1, { value: '上海市黄浦区' })
  const [first] = store.activeTemplate?.elements ?? []
  if (!first) throw new Error('the label to measure is empty')
  // One added element and 299 pasted copies of it make up ELEMENTS.
  store.pasteElements(Array<typeof first>(ELEMENTS - 1).fill(first), 1)

  const durations = Array.from({ length: EDITS }, () => {
    const start = performance.now()
    // The same element moves on by 0.1 each time, so that each call has a change to commit.
    store.moveElements([first.id], 0.1, 0.1)
    return performance.now() - start
  })
  const name = `template of ${ELEMENTS} elements: one committed edit in the store`
  return [atMost(name, median(durations), 'ms', LIMIT_MS)]
}
