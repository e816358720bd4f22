import { expect, it } from 'vitest'
import { taskSummarySchema } from '@contract/index'
import { createMockCloudFixtures } from '../demo/fixtures/mockCloudFixtures'
import { byId, mergeDistributionChanges, mergeTaskChanges } from './mergeChanges'
import { emptySyncFile, parseSyncFile } from './syncFile'

const { tasks, sharedTemplates } = createMockCloudFixtures()
const task = taskSummarySchema.parse(tasks[0])
const shared = sharedTemplates[0]!
const sound = { ...emptySyncFile(), cursor: 'c', tasks: [task] }

it.each([
  { version: 2 },
  { cursor: undefined },
  { cursor: 5 },
  { local: null },
  { tasks: [{}] },
  { distributions: [{}] },
])('a file with %j is none', (fault) => expect(parseSyncFile({ ...sound, ...fault })).toBeNull())

it('a file from before shared templates keeps its tasks and starts over', () => {
  const older = { version: 1, cursor: 'c', lastSyncedAt: null, tasks: [task], local: {} }
  expect(parseSyncFile(older)).toEqual({ ...sound, cursor: null })
})

it('what this computer noted is dropped entry by entry', () => {
  const cachedAt = '2026-01-01T00:00:00.000Z'
  const file = parseSyncFile({
    ...sound,
    local: { a: { cachedRevisions: [0, 2, '3'] }, b: 1 },
    sharedLocal: {
      a: { revisions: { '01': { cachedAt }, 2: { cachedAt, switchedAt: 'x' }, 3: {} } },
    },
    sharedSeen: { a: 2, b: 0 },
    sharedRemoved: [cachedAt],
    permissionVersion: 0,
  })
  expect(file).toEqual({
    ...sound,
    local: { a: { cachedRevisions: [2], lastOpenedAt: null } },
    sharedLocal: {
      a: {
        revisions: { 2: { cachedAt, lastOpenedAt: null, switchedAt: null } },
        lastOpenedRevision: null,
      },
    },
    sharedSeen: { a: 2 },
  })
})

it.each([
  { known: [], now: {}, kinds: ['created'] },
  { known: [], now: { status: 'revoked' as const }, kinds: [] },
  { known: [task], now: { status: 'revoked' as const, revision: 2 }, kinds: ['revoked'] },
  { known: [task], now: { revision: 2 }, kinds: ['revised'] },
  { known: [task], now: { printedPieces: 9 }, kinds: [] },
])('a task that arrives with $now is $kinds', ({ known, now, kinds }) => {
  const { events } = mergeTaskChanges(
    known,
    { tasks: [{ ...task, ...now }], removedTaskIds: [] },
    byId(known),
  )
  expect(events.map(({ kind }) => kind)).toEqual(kinds)
})

const limits = { ...shared.limits, allowExport: true }
it.each([
  { known: [], now: {}, kinds: ['received'] },
  {
    known: [shared],
    now: { status: 'disabled' as const, revision: 2 },
    kinds: ['disabled', 'revised'],
  },
  { known: [shared], now: { limits, revision: 2 }, kinds: ['revised'] },
  {
    known: [{ ...shared, status: 'disabled' as const }],
    now: { limits },
    kinds: ['enabled', 'limits_changed'],
  },
])('a shared template that arrives with $now is $kinds', ({ known, now, kinds }) => {
  const page = { distributions: [{ ...shared, ...now }], removedDistributionIds: ['never listed'] }
  expect(mergeDistributionChanges(known, page, byId(known)).events.map(({ kind }) => kind)).toEqual(
    kinds,
  )
})

it('lists stand newest first, and equal times keep their order', () => {
  const [a, b, c] = ['a', 'b', 'c'].map((id) => ({ ...task, id }))
  const page = { tasks: [a!, { ...c!, updatedAt: '2030-01-01T00:00:00.000Z' }], removedTaskIds: [] }
  expect(mergeTaskChanges([a!, b!], page, new Map()).tasks.map(({ id }) => id)).toEqual([
    'c',
    'a',
    'b',
  ])
})
