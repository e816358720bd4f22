/*
 * Checks which record is picked for labels that are to be replaced. The cases ask for one label
 * each of rows a and b with template `tag`, and compare the picked record's id and the rows due
 * from it as one string.
 */
import { expect, it } from 'vitest'
import { labelBalance } from './labelBalance'
import { recordToRepeat } from './recordToRepeat'
import { loggedJob } from './testing/loggedJob'

const order = loggedJob({ id: 'order' })
const more = loggedJob({ id: 'more', rowIds: ['a'], rowQuantities: [3] })
const card = loggedJob({ id: 'card', templateId: 'card' })
const repair = loggedJob({ id: 'repair', reprintOf: 'order' })
/**
 * Row a has quantity 0, so this job answers for b alone; standing later in the list, it wins the
 * tie with `more`.
 */
const onlyB = loggedJob({ id: 'only b', rowQuantities: [0, 3] })

it.each([
  { name: 'the job with most of the rows', logs: [order, more], found: 'order a b' },
  { name: 'the newest of those', logs: [order, { ...order, id: 'next' }], found: 'next a b' },
  { name: 'no repair', logs: [order, repair], found: 'order a b' },
  { name: 'none that had no label for the row', logs: [more, onlyB], found: 'only b b' },
  { name: 'none of another template', logs: [more, card], found: 'more a' },
  {
    name: 'a repair where the job has lost its template',
    logs: [card, repair],
    found: 'repair a b',
  },
  { name: 'nothing where no record lists them', logs: [], found: '' },
])('finds $name', ({ logs, found }) => {
  const labels = ['a', 'b'].map((rowId) => ({ rowId, templateId: 'tag', pieces: 1, text: null }))
  const record = recordToRepeat(logs, labels, labelBalance(logs))
  // Without a record the id is undefined, which `join` writes as an empty string.
  expect([record?.log.id, ...(record?.due ?? []).map(({ rowId }) => rowId)].join(' ')).toBe(found)
})
