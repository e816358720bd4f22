import { expect, it } from 'vitest'
import { jobResult } from '@bridge/testing/jobResult'
import { joinUsedQuantities, usedQuantitiesOf, usedQuantityPatches } from './usedQuantities'

/** The quantity at the start of each job, and what it has sent of that. */
type Job = readonly [quantity: number, sent: number]

it.each<{ jobs: Job[]; file: string; left: string }>([
  {
    jobs: [
      [24, 10],
      [14, 14],
    ],
    file: '24',
    left: '0',
  },
  {
    jobs: [
      [24, 10],
      [30, 30],
    ],
    file: '24',
    left: '0',
  },
  {
    jobs: [
      [24, 24],
      [24, 10],
    ],
    file: '24',
    left: '14',
  },
  {
    jobs: [
      [24, 0],
      [2, 2],
    ],
    file: '24',
    left: '0',
  },
  {
    jobs: [
      [24, 10],
      [14, 14],
    ],
    file: '7',
    left: '7',
  },
])('a file that says $file says $left after jobs of $jobs', ({ jobs, file, left }) => {
  const used = jobs
    .map(([quantity, sent]) =>
      usedQuantitiesOf({
        ...jobResult,
        qtyColumnKey: 'A',
        submittedPieces: 1 + sent,
        rows: [
          { rowId: 'first', qtyCellAtStart: '1', plannedPieces: 1 },
          { rowId: 'a', qtyCellAtStart: String(quantity), plannedPieces: quantity },
        ],
      }),
    )
    .reduce(joinUsedQuantities)
  const sheet = { columns: [{ key: 'A' }], rows: [{ id: 'a', cells: [file] }] }
  expect(usedQuantityPatches(used, sheet, 'A')[0]?.value ?? file).toBe(left)
})
