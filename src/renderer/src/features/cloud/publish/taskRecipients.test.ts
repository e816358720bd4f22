/*
 * Checks who is named as losing the next revision of a task, with one case to each entry of the
 * table.
 */
import { expect, it } from 'vitest'
import type { TaskAssignment } from '@contract/index'
import { recipientsLost } from './taskRecipients'

/**
 * Names repeat the ids, so the expected texts can be read off the input. A null user means the
 * whole print point.
 */
const assigned = (printPointId: string, userId: string | null = null): TaskAssignment => ({
  id: printPointId,
  printPointId,
  printPointName: printPointId,
  userId,
  userDisplayName: userId,
})

// A whole point covers 王 too; ticking 李 alone loses 王, or the others of the point.
it.each([
  { was: [assigned('甲厂')], ticked: [{ printPointId: '甲厂' }], lost: '' },
  { was: [assigned('甲厂', '王')], ticked: [{ printPointId: '甲厂' }], lost: '' },
  { was: [assigned('甲厂'), assigned('乙厂')], ticked: [{ printPointId: '甲厂' }], lost: '乙厂' },
  {
    was: [assigned('甲厂', '王'), assigned('甲厂', '李')],
    ticked: [{ printPointId: '甲厂', userIds: ['李'] }],
    lost: '甲厂 王',
  },
  {
    was: [assigned('甲厂')],
    ticked: [{ printPointId: '甲厂', userIds: ['李'] }],
    lost: '甲厂的其他人',
  },
])('who had a task and gets no next revision of it: $lost', ({ was, ticked, lost }) =>
  expect(recipientsLost(was, ticked)).toBe(lost),
)
