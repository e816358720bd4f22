/*
 * Checks a new start of one template whose job had printed two. The job sends all tags before the
 * first card, so with 5 of 10 labels sent the tags are complete and the cards lack 5. It still
 * counts as stopped, and the 5 tags are repeats. With all 10 sent nothing is stopped, and the same
 * 5 tags are new.
 */
import { expect, it } from 'vitest'
import { labelBalance } from './labelBalance'
import { startedAgain } from './startedAgain'
import { loggedJob } from './testing/loggedJob'

it.each([
  { sent: 5, stopped: ['log'], repeated: 5, newPieces: 0 },
  { sent: 10, stopped: [], repeated: 0, newPieces: 5 },
])(
  'begins one of two templates anew after $sent of 10 labels',
  ({ sent, stopped, repeated, newPieces }) => {
    const templates = ['tag', 'card'].map((id) => ({ id, name: id }))
    const both = loggedJob({
      rowIds: ['a'],
      rowQuantities: [5],
      templates,
      submissionOrder: templates.map(({ id }) => {
        return { rowId: 'a', templateId: id, pieceCount: 5 }
      }),
      submittedPieces: sent,
    })
    const start = [{ rowId: 'a', planned: 5, texts: [''] }]
    const again = startedAgain(start, ['tag'], labelBalance([both]), () => false)
    expect(again).toMatchObject({ repeated, newPieces: [[newPieces]] })
    expect([...again!.stoppedIds]).toEqual(stopped)
  },
)
