/*
 * Checks the rules behind the cloud lists, banners, passwords and recipients with tables of small
 * cases. The functions are called directly with plain data, and the clock is passed in where one
 * is needed. Expected texts come partly from `scene` and partly as literals, so a change of
 * wording can fail a case here.
 */
import { expect, it } from 'vitest'
import { scene } from '@/config/scene'
import { task } from '@main/services/cloud/demo/fixtures/taskFixtures'
import { formatSyncTime } from './cloudTimes'
import { filterTasks } from './listFilters'
import { sortTasks } from './listOrder'
import { newPasswordProblem } from './newPassword'
import {
  buildPublishAssignments,
  recipientPointsText,
  recipientSummaryLines,
  selectionFromRecipients,
} from './recipients'
import { computeTaskBanner, surplusText } from './taskBanner'
import { taskProgressPercent } from './taskProgress'
import { templateSelectionProblem } from './templateSelection'

// These times carry no zone and are read as local, as is the fixed "now" below, so the cases do
// not hang on the machine's time zone.
it.each([
  ['2026-03-02T00:05', '00:05'],
  ['2026-03-01T23:59', '03-01 23:59'],
  ['2025-03-02T09:00', '2025-03-02 09:00'],
  ['yesterday', null],
])('a sync at %s reads %s', (time, text) => {
  expect(formatSyncTime(time, new Date('2026-03-02T10:00'))).toBe(text)
})

it('lists withdrawn tasks last, new ones first, and those of one moment by their reading', () => {
  const published = (name: string, day: number, status: 'active' | 'revoked' = 'active') => ({
    ...task(name, name, 1, status, 0),
    publishedAt: `2026-03-0${day}T00:00:00.000Z`,
  })
  // The withdrawn task has the latest day, which shows that status outranks time. The two of day 1
  // tie and fall to the Chinese collation, where 阿 (a) precedes 中 (zhong); by code point it would
  // be the other way round.
  const tasks = [
    published('撤回', 9, 'revoked'),
    published('中', 1),
    published('阿 SKU', 1),
    published('新', 2),
  ]
  expect(sortTasks(tasks).map(({ name }) => name)).toEqual(['新', '阿 SKU', '中', '撤回'])
  expect(filterTasks(tasks, ' sku ').map(({ name }) => name)).toEqual(['阿 SKU'])
  // No task name holds this text, so all four must match through their template or dataset name.
  expect(filterTasks(tasks, '订单资料')).toHaveLength(4)
})

// One piece of 200 is half a percent and still reads 1, a surplus stops at 100, and a plan of zero
// or none gives 0 instead of a division by zero.
it.each([
  [1, 200, 1],
  [120, 100, 100],
  [5, 0, 0],
  [5, null, 0],
])('%s of %s pieces are %s percent', (printed, planned, percent) => {
  expect(taskProgressPercent(printed, planned)).toBe(percent)
})

// The open copy is revision 1 and the newest is 2 unless `latest` overrides it. `open` holds the
// template and dataset versions in hand, against 5 and 7 in the newest: [4, 7] names only the
// template, while null or an equal pair falls back to the revision.
it.each([
  { latest: { revision: 1 }, open: [1, 1], text: undefined },
  { latest: { id: 'another' }, open: [1, 1], text: undefined },
  { latest: { revision: 1, status: 'revoked' }, open: null, text: scene.cloud.taskBanner.revoked },
  { latest: {}, open: null, text: '任务已更新到第 2 版' },
  { latest: {}, open: [5, 7], text: '任务已更新到第 2 版' },
  { latest: {}, open: [4, 7], text: '模板已更新到第 5 版' },
  { latest: {}, open: [5, 6], text: '吊牌资料已更新到第 7 版' },
  { latest: {}, open: [4, 6], text: '任务已更新：资料第 7 版、模板第 5 版' },
] as const)('the banner over a task at $open with $latest', ({ latest, open, text }) => {
  // `latest` is spread over this further down, so a case states only what differs.
  const newest = { ...task('t', '', 2, 'active', 0), templateVersionNo: 5, datasetVersionNo: 7 }
  const versions = open && { templateVersionNo: open[0], datasetVersionNo: open[1] }
  const banner = computeTaskBanner({ taskId: 't', revision: 1 }, { ...newest, ...latest }, versions)
  expect(banner?.text).toBe(text)
})

// The expectations fit one sum: pieces printed elsewhere (`printed` less `own`, not below 0) plus
// those due, against the plan. Half printed elsewhere gives 40 - 10 + 50 = 80, over 60, and is
// told; 30 + 30 = 60 just fits and is not. With nothing due, or no plan to exceed, nothing is
// told.
it.each([
  { name: 'printed elsewhere', printed: 60, own: 0, due: 60, isTold: true },
  { name: 'half printed elsewhere, and due whole', printed: 40, own: 10, due: 50, isTold: true },
  { name: 'printed here', printed: 60, own: 60, due: 60, isTold: false },
  { name: 'printed here, and not told yet', printed: 20, own: 60, due: 60, isTold: false },
  { name: 'shared with another computer', printed: 30, own: 0, due: 30, isTold: false },
  { name: 'without anything due', printed: 70, own: 0, due: 0, isTold: false },
  { name: 'of unknown size', planned: null, printed: 60, own: 0, due: 60, isTold: false },
  { name: 'without quantities', planned: 0, printed: 60, own: 0, due: 60, isTold: false },
])('a task $name is told of: $isTold', ({ planned = 60, printed, own, due, isTold }) => {
  const text = surplusText({ plannedPieces: planned, printedPieces: printed }, own, due)
  expect(text !== null).toBe(isTold)
})

// Several of these break more than one rule, which pins the order: 'abc1234' also differs from its
// confirmation but is reported as too short. The second is 65 characters long, one over the limit.
it.each([
  ['abc1234', 'other', 'tooShort'],
  ['a1'.repeat(32) + 'x', '', 'tooLong'],
  ['12345678', '', 'needLetterAndDigit'],
  ['密码密码1234', '', 'needLetterAndDigit'],
  ['CHEN-2026x', '', 'sameAsLoginName'],
  ['Team-Chen-2026X', '', 'sameAsLoginName'],
  ['abcd1234', 'Abcd1234', 'mismatch'],
  ['abcd1234', 'abcd1234', null],
] as const)('the password %s, confirmed as "%s": %s', (password, confirmation, rule) => {
  expect(newPasswordProblem(password, confirmation, 'team-chen-2026x')).toBe(
    rule && scene.cloud.password[rule],
  )
})

it('gathers recipients by point, where the whole point wins', () => {
  const limits = { allowQtyEdit: true, allowCellEdit: false, allowExport: false }
  // A lone 'P' splits into one part, so `userId` falls back to null and means the whole point. 'P'
  // stands between two rows of its operators to show that neither an earlier nor a later one
  // narrows it.
  const rows = ['P x', 'Q x', 'P', 'Q y', 'P y', 'Q x'].map((row) => {
    const [printPointId = '', userId = null] = row.split(' ')
    return { printPointId, userId, limits }
  })
  const points = [
    {
      id: 'Q',
      name: '二厂',
      printers: [{ id: 'x', displayName: '王', status: 'active' as const }],
    },
  ]
  // Point P and operator y are missing from `points`, so their ids stand in for names. The second
  // 'Q x' adds nothing.
  expect(recipientSummaryLines(selectionFromRecipients(rows), points)).toEqual([
    'P（整个打印点）',
    '二厂：王、y',
  ])
})

it.each([
  [[], '暂无'],
  [['甲', '乙'], '甲、乙'],
  [['甲', '乙', '丙'], '甲、乙 等 3 个'],
])('names the points %j as %s', (names, text) => {
  expect(
    recipientPointsText({ recipientPointCount: names.length, recipientPointNames: names }),
  ).toBe(text)
})

it('assigns a point whole unless members of it are chosen', () => {
  const users = [
    { id: 'p1', printPointId: 'P' },
    { id: 'p2', printPointId: 'P' },
    { id: 'r1', printPointId: 'R' },
  ]
  // The repeated P yields one assignment, and r1 is dropped although chosen, because its point R
  // is not among those given.
  expect(buildPublishAssignments(['P', 'Q', 'P'], users, ['r1', 'p2'])).toEqual([
    { printPointId: 'P', userIds: ['p2'] },
    { printPointId: 'Q' },
  ])
})

it.each([
  { names: [], problem: { kind: 'none' } },
  { names: Array.from({ length: 11 }, () => '同名'), problem: { kind: 'tooMany', max: 10 } },
  { names: ['甲', '乙', ' 乙 ', '甲'], problem: { kind: 'duplicateName', name: '乙' } },
  { names: ['a', 'A'], problem: null },
])('ticked templates: $problem', ({ names, problem }) => {
  const templates = names.map((name, index) => ({ id: String(index), name }))
  // 'gone' is ticked but has no template, and 'other' below has a template but no tick; neither
  // may count. Hence the first case is 'none', and the name 'a' raises no duplicate.
  const ticked = new Set(['gone', ...templates.map(({ id }) => id)])
  expect(templateSelectionProblem([...templates, { id: 'other', name: 'a' }], ticked)).toEqual(
    problem,
  )
})
