/*
 * Plays a page and the main process against each other: deltaSince makes a message, JSON carries
 * it, and withDelta must rebuild the work from it. Random edits from a fixed seed run between the
 * messages, and either side may forget what it knew. A second test pins how little is sent when
 * one row among thousands changes.
 */
import { expect, it } from 'vitest'
import { seededRandom } from '@/testing/seededRandom'
import { deltaSince, withDelta, type SentWork } from './workDelta'

const row = (id: number, cell = '') => ({ id: `${id}`, cells: [cell] })
type Row = ReturnType<typeof row>

function message(next: SentWork<Row>, last: SentWork<Row> | null) {
  const { rows, ...delta } = deltaSince(next, last)
  return { name: '吊牌', ...delta, sheet: { name: '表', rows } }
}

it('whatever came, went or moved, the main process has the work as the page has it', () => {
  const { below, pick } = seededRandom(60)
  let rows = Array.from({ length: 9 }, (_, id) => row(id))
  let templates = ['模板']
  let [page, main]: [SentWork<Row> | null, SentWork | null] = [null, null]
  let count = rows.length
  const changes = [
    () => rows.splice(below(rows.length + 1), 0, row(++count)),
    () => rows.splice(below(rows.length), below(3)),
    () => (rows = rows.toReversed()),
    () => rows.forEach(({ id }, at) => below(4) || (rows[at] = row(Number(id), `${below(9)}`))),
    () => (templates = [`${below(9)}`]),
    () => (page = null),
    () => (main = null),
  ]
  for (let step = 0; step < 500; step++) {
    pick(changes)?.()
    // The rows are copied because splice and the cell edits change the array in place, and page
    // must keep what was sent.
    const next = { id: `${step}`, rows: [...rows], templates }
    // JSON drops templates that are undefined, so withDelta has to take those of before.
    const taken = withDelta(JSON.parse(JSON.stringify(message(next, page))), main)
    if (taken)
      expect(taken.document).toEqual({ name: '吊牌', templates, sheet: { name: '表', rows } })
    // Another run of the program, or of the page: then all of it is sent again.
    else expect([page === null, main]).toEqual([false, null])
    // After a refusal both sides hold null, so the next message names nothing known and is
    // accepted.
    main = taken?.sent ?? null
    page = taken ? next : null
  }
})

it('an edit in thousands of rows sends one, and so does a new row in front', () => {
  const known = { id: '1', rows: Array.from({ length: 5000 }, (_, id) => row(id)), templates: [] }
  const [edited, added] = [row(70, '7'), row(5000)]
  const since = (rows: Row[]) => message({ ...known, id: '2', rows }, known).sheet.rows
  // The end of a run is exclusive: rows 0 to 69, the edited row itself, then 71 to 4999.
  expect(since(known.rows.with(70, edited))).toEqual([[0, 70], edited, [71, 5000]])
  expect(since([added, ...known.rows])).toEqual([added, [0, 5000]])
})
