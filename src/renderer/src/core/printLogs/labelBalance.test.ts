import { expect, it } from 'vitest'
import type { PrintLog } from '../document/records'
import { newElement } from '../templates/newElement'
import { labelBalance } from './labelBalance'
import { olderLabels } from './olderLabels'
import { labelTextsOf } from './labelTexts'
import { buildMultiTemplatePrintPlan } from './multiTemplatePlan'
import { loggedJob } from './testing/loggedJob'

const COLUMNS = ['价格', '数量'].map((name, index) => {
  return { key: 'AB'[index]!, name, width: 90, isBlank: false }
})
const price = newElement('text', { x: 1, y: 1 }, {}, [])
const TAG = {
  id: 'tag',
  elements: ['价格', '数量'].map((columnName, index) => ({
    ...price,
    source: { ...price.source, mode: 'column' as const, columnKey: 'AB'[index]!, columnName },
  })),
}
const sheetOf = (...prices: string[]) => ({
  columns: COLUMNS,
  qtyColumnKey: 'B',
  rows: prices.map((text, index) => ({ id: 'ab'[index]!, cells: [text, '5'] })),
})

/** So many labels of one row were to come out and came, with this price. */
interface Labels {
  planned: number
  sent?: number
  price?: string
}

let jobs = 0
function job({ planned, sent = planned, price: text = '199' }: Labels): Partial<PrintLog> {
  return {
    id: `${++jobs}`,
    rowIds: ['a'],
    rowQuantities: [planned],
    plannedPieces: planned,
    submittedPieces: sent,
    labelTexts: labelTextsOf([TAG], sheetOf(text)),
  }
}

/** Of the first job. */
const reprint = (labels: Labels, newPieces?: number) => ({
  ...job(labels),
  reprintOf: 'first',
  ...(newPieces !== undefined && { newPieces: [[newPieces]] }),
})
const repair = (labels: Omit<Labels, 'planned'>) => reprint({ ...labels, planned: 1 }, 0)
/** From the first label, in the place of what the job before had sent. */
const begunAnew = (labels: Labels, newPieces: number) => ({
  ...job(labels),
  newPieces: [[newPieces]],
})
const first = (labels: Labels) => ({ ...job(labels), id: 'first' })
const withoutTexts = ({ labelTexts: _texts, ...log }: Partial<PrintLog>) => log

it.each([
  {
    name: 'leaves what a stopped job has not sent',
    logs: [first({ planned: 24, sent: 10 })],
    out: 10,
    missing: 14,
    left: 14,
  },
  {
    name: 'is paid off by a reprint of the rest',
    logs: [first({ planned: 24, sent: 10 }), reprint({ planned: 14 }, 14)],
    out: 24,
  },
  {
    name: 'is paid off in part by a reprint that was stopped',
    logs: [first({ planned: 24, sent: 10 }), reprint({ planned: 14, sent: 5 }, 14)],
    out: 15,
    missing: 9,
    left: 9,
  },
  {
    name: 'is paid off by a reprint of an earlier version',
    logs: [first({ planned: 10, sent: 6 }), reprint({ planned: 4 })],
    out: 10,
  },
  {
    name: 'takes the place of what an earlier job has left',
    logs: [first({ planned: 24, sent: 10 }), job({ planned: 14, sent: 4 })],
    out: 14,
    missing: 10,
  },
  {
    name: 'ends with the quantity',
    logs: [first({ planned: 24, sent: 10 }), job({ planned: 0 })],
    out: 10,
  },
  {
    name: 'stays when a damaged label is repeated',
    logs: [first({ planned: 10, sent: 6 }), reprint({ planned: 1 }, 0)],
    out: 6,
    missing: 4,
    left: 4,
  },
  {
    name: 'is the same order when its job is begun anew with another price',
    logs: [
      job({ planned: 7 }),
      first({ planned: 24, sent: 10 }),
      begunAnew({ planned: 24, price: '249' }, 14),
    ],
    now: '249',
    out: 31,
    older: 7,
  },
  {
    name: 'lacks old and new labels of a job that was begun anew and stopped again',
    logs: [first({ planned: 24, sent: 10 }), begunAnew({ planned: 24, sent: 4, price: '249' }, 14)],
    now: '249',
    out: 10,
    older: 6,
    missing: 20,
  },
  {
    name: 'is paid off by a reprint of both',
    logs: [
      first({ planned: 24, sent: 10 }),
      begunAnew({ planned: 24, sent: 4, price: '249' }, 14),
      reprint({ planned: 20, price: '249' }, 14),
    ],
    now: '249',
    out: 24,
  },
  {
    name: 'has the labels of all jobs with their old price',
    logs: [first({ planned: 4 }), job({ planned: 3 })],
    now: '249',
    out: 7,
    older: 7,
  },
  {
    name: 'keeps the old labels when a garment comes with the new price',
    logs: [first({ planned: 7 }), job({ planned: 2, price: '249' })],
    now: '249',
    out: 9,
    older: 7,
  },
  {
    name: 'replaces old labels one by one',
    logs: [first({ planned: 7 }), reprint({ planned: 7, sent: 3, price: '249' }, 0)],
    now: '249',
    out: 7,
    older: 4,
  },
  {
    name: 'keeps the old labels when a damaged new one is repeated',
    logs: [job({ planned: 7 }), first({ planned: 2, price: '249' }), repair({ price: '249' })],
    now: '249',
    out: 9,
    older: 7,
  },
  {
    name: 'keeps them when the repeated one is damaged, too',
    logs: [
      job({ planned: 7 }),
      first({ planned: 2, price: '249' }),
      { ...repair({ price: '249' }), id: 'second' },
      { ...repair({ price: '249' }), reprintOf: 'second' },
    ],
    now: '249',
    out: 9,
    older: 7,
  },
  {
    name: 'finds no change in a price that came back',
    logs: [first({ planned: 7 })],
    out: 7,
  },
  {
    name: 'does not know what older records say',
    logs: [withoutTexts(first({ planned: 7 })), job({ planned: 2 })],
    now: '249',
    out: 9,
    older: 2,
    unknown: 7,
  },
  {
    name: 'knows what the office has changed since an older record',
    logs: [{ ...withoutTexts(first({ planned: 7 })), changedRowIds: ['a'] }],
    out: 7,
    older: 7,
  },
  {
    name: 'counts repeated labels whose record has lost its rows',
    logs: [first({ planned: 0 }), reprint({ planned: 5 }, 0)],
    out: 5,
  },
])('$name', ({ name: _name, logs, now = '199', ...expected }) => {
  const records = logs.map(loggedJob)
  const balance = labelBalance(records)
  const [older] = olderLabels(balance, sheetOf(now), [TAG])
  expect({
    out: balance.out('a', 'tag'),
    older: older?.pieces ?? 0,
    unknown: balance.unknown('a', 'tag'),
    missing: balance.missing('a', 'tag'),
    left: balance.leftOf(records[0]!, 'a', 'tag'),
  }).toEqual({ older: 0, unknown: 0, missing: 0, left: 0, ...expected })
})

it('counts labels once that a template in the place of a lost one repeats again and again', () => {
  const onCard = (labels: Labels) => ({ ...reprint(labels, 0), templateId: 'card' })
  const newPrice = { price: '249' }
  const logs = [
    first({ planned: 5 }),
    onCard({ planned: 2 }),
    onCard({ planned: 5, ...newPrice }),
    onCard({ planned: 1, ...newPrice }),
  ]
  const balance = labelBalance(logs.map(loggedJob))
  const out = ['tag', 'card'].map((id) => balance.out('a', id))
  expect([...out, olderLabels(balance, sheetOf('249'), [{ ...TAG, id: 'card' }])]).toEqual([
    0,
    5,
    [],
  ])
})

it('lets a new template take the place of the one that the project has lost', () => {
  const templates = ['tag', 'card'].map((id) => ({ id, name: id }))
  const both = { ...first({ planned: 5 }), templates, submittedPieces: 10 }
  const logs = [both, { ...reprint({ planned: 5 }, 0), templateId: 'new' }].map(loggedJob)
  const { out } = labelBalance(logs, ['tag', 'new'])
  expect(['tag', 'card', 'new'].map((id) => out('a', id))).toEqual([5, 0, 5])
})

it.each([
  { mode: 'template', sent: 10, missing: { tag: [0, 0], card: [4, 4] } },
  { mode: 'template', sent: 3, missing: { tag: [2, 4], card: [5, 4] } },
  { mode: 'row', sent: 7, missing: { tag: [0, 4], card: [3, 4] } },
] as const)(
  'knows what each template lacks after $sent labels by $mode',
  ({ mode, sent, missing }) => {
    const templates = ['tag', 'card'].map((id) => ({ id, name: id }))
    const rowQuantities = [5, 0, 4]
    const rows = ['a', 'b'].map((rowId, index) => ({ rowId, plannedPieces: [5, 4][index]! }))
    const { submissionOrder } = buildMultiTemplatePrintPlan({
      rows,
      templates,
      mode,
      batchSize: 99,
    })
    const log = loggedJob({
      rowIds: ['a', 'x', 'b'],
      rowQuantities,
      templates,
      multiTemplateMode: mode,
      submissionOrder,
      plannedPieces: 18,
      submittedPieces: sent,
    })
    const balance = labelBalance([log])
    const missingOf = (id: string) => ['a', 'b'].map((rowId) => balance.leftOf(log, rowId, id))
    expect({ tag: missingOf('tag'), card: missingOf('card') }).toEqual(missing)
  },
)
