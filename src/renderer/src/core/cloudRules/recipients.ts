/*
 * Converts between the ways recipients are held: stored rows, the editor's selection, lines of
 * text and the assignments sent on publishing. In a selection an empty `userIds` means the whole
 * print point, and the functions that build or show one rely on that. An assignment says the same
 * by leaving `userIds` out.
 */
import type {
  DistributionRecipient,
  DistributionSummary,
  PrintPoint,
  RecipientLimits,
  TaskAssignmentInput,
  UserSummary,
} from '@contract/index'
import { scene } from '@/config/scene'

/** By print point id, in the order of adding. No `userIds` means the whole point. */
export type RecipientSelection = Map<string, { userIds: string[]; limits: RecipientLimits }>

const NAMED_POINTS = 2
const { manage, editor } = scene.cloud.distributions

export function recipientPointsText({
  recipientPointCount: count,
  recipientPointNames: names,
}: Pick<DistributionSummary, 'recipientPointCount' | 'recipientPointNames'>): string {
  // `count` may be larger than the list of names, so it, not the list's length, decides below
  // whether the text mentions more.
  if (count === 0 || names.length === 0) return manage.noRecipients
  const shown = names.slice(0, NAMED_POINTS).join('、')
  return count > NAMED_POINTS ? manage.recipientsMore(shown, count) : shown
}

/** The whole point wins over its single operators, wherever its row stands. */
export function selectionFromRecipients(
  recipients: readonly Pick<DistributionRecipient, 'printPointId' | 'userId' | 'limits'>[],
): RecipientSelection {
  const selection: RecipientSelection = new Map()
  for (const { printPointId, userId, limits } of recipients) {
    const userIds = selection.get(printPointId)?.userIds
    // A null user replaces whatever was gathered for the point, limits included. Otherwise the
    // limits of the point's first row stay.
    if (userId === null || !userIds) {
      selection.set(printPointId, {
        userIds: userId === null ? [] : [userId],
        limits: { ...limits },
      })
    } else if (userIds.length > 0 && !userIds.includes(userId)) {
      // Reached only while the list is non-empty: adding to an empty one would narrow a whole
      // point to a single operator.
      userIds.push(userId)
    }
  }
  return selection
}

export function recipientSummaryLines(
  selection: RecipientSelection,
  points: readonly Pick<PrintPoint, 'id' | 'name' | 'printers'>[],
): string[] {
  return [...selection].map(([pointId, { userIds }]) => {
    const point = points.find(({ id }) => id === pointId)
    const names = userIds.map(
      (userId) => point?.printers?.find(({ id }) => id === userId)?.displayName ?? userId,
    )
    // No names join to an empty string, which is passed as null so that the line speaks of the
    // whole point.
    return editor.summaryRecipientLine(point?.name ?? pointId, names.join('、') || null)
  })
}

/** A point of which nobody is chosen is assigned whole. */
export function buildPublishAssignments(
  pointIds: Iterable<string>,
  users: readonly Pick<UserSummary, 'id' | 'printPointId'>[],
  chosenUserIds: Iterable<string>,
): TaskAssignmentInput[] {
  const chosen = new Set(chosenUserIds)
  return [...new Set(pointIds)].map((printPointId) => {
    // A chosen user whose point is not in `pointIds` drops out here without notice.
    const userIds = users
      .filter((user) => user.printPointId === printPointId && chosen.has(user.id))
      .map(({ id }) => id)
    return userIds.length > 0 ? { printPointId, userIds } : { printPointId }
  })
}
