/*
 * Puts the recipients of a task into words, and those whom a new choice leaves out, joined by 、.
 */
import type { TaskAssignment, TaskAssignmentInput } from '@contract/index'
import { scene } from '@/config/scene'

const texts = scene.cloud.publish.sameName

export function recipientNames(assignments: readonly TaskAssignment[]): string {
  return assignments.map(recipientName).join('、')
}

/** Who has the task and would not get its next revision: a print point may be in its middle. */
export function recipientsLost(
  assignments: readonly TaskAssignment[],
  wanted: readonly TaskAssignmentInput[],
): string {
  return assignments
    .flatMap((each) => {
      // Takes the first entry of a point, so each point should come once in `wanted`.
      const entry = wanted.find(({ printPointId }) => printPointId === each.printPointId)
      if (!entry) return recipientName(each)
      const { userIds = [] } = entry
      // An entry without people goes to the whole point, so nobody there loses the task.
      if (userIds.length === 0) return []
      // The whole point had it and now only some people do: the rest have no names here.
      if (each.userId === null) return texts.othersAt(each.printPointName)
      return userIds.includes(each.userId) ? [] : recipientName(each)
    })
    .join('、')
}

function recipientName({ printPointName, userDisplayName }: TaskAssignment): string {
  return userDisplayName ? `${printPointName} ${userDisplayName}` : printPointName
}
