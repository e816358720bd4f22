/*
 * Checks how a project's `cloud` value is read and which values count as the same content. The
 * three complete sources below serve as patterns: tests spread them and change a field, so a
 * result can be traced to that field.
 */
import { expect, it } from 'vitest'
import { contentAuthority, readCloudSource } from './cloudSource'

const authorityOf = (cloud: unknown) => contentAuthority({ cloud })

const copy = {
  teamId: 't',
  userId: 'u',
  revision: 2,
  templateVersionId: 'tv',
  datasetVersionId: 'dv',
}
const task = { kind: 'task', ...copy, taskId: 'x' }
const shared = { kind: 'shared', ...copy, distributionId: 'd' }
const publisher = {
  kind: 'publisher',
  teamId: 't',
  templateLinks: {},
  datasetId: null,
  taskId: 'x',
}

it.each([task, shared, publisher])('a $kind source is read without foreign fields', (source) => {
  expect(readCloudSource({ ...source, more: 1 })).toEqual(source)
})

// Ids must be texts that are not empty, and a revision a whole number from 1. For a publisher null
// is a valid id of a dataset or task, but undefined is not.
it.each([
  null,
  [task],
  { ...task, kind: 'other' },
  { ...task, taskId: '' },
  { ...task, userId: undefined },
  { ...task, revision: 0 },
  { ...task, revision: 1.5 },
  { ...task, revision: '2' },
  { ...shared, distributionId: undefined },
  { ...publisher, templateLinks: { a: 1 } },
  { ...publisher, datasetId: '' },
  { ...publisher, taskId: undefined },
])('an incomplete source counts as none: %j', (value) => {
  expect(readCloudSource(value)).toBeNull()
})

it('another revision, user or kind is other content, another layout is not', () => {
  const others = [
    { ...task, revision: 3 },
    { ...task, userId: 'v' },
    shared,
    { ...shared, distributionId: 'e' },
    publisher,
  ]
  // The task and the five others give six values. The publisher's is null, which counts as one of
  // them.
  expect(new Set([task, ...others].map(authorityOf)).size).toBe(6)
  expect(authorityOf({ ...task, templateVersionId: 'other' })).toBe(authorityOf(task))
  // Publishing from here binds a project to no cloud content, as if it had no `cloud` key.
  expect(authorityOf(publisher)).toBe(authorityOf(undefined))
})
