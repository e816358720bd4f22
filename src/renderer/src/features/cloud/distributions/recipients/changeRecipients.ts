import type { CloudResult } from '@bridge/cloud/cloudResult'
import type { DistributionDetail, DistributionRecipient, RecipientLimits } from '@contract/index'
import { selectionFromRecipients, type RecipientSelection } from '@/core/cloudRules/recipients'
import { limitChanges, recipientInputs } from './recipientLimits'

type Recipients = readonly DistributionRecipient[]

/** An entry, or its limits, are the same object in both unless the user has changed them. */
export interface SelectionChange {
  readonly before: RecipientSelection
  readonly after: RecipientSelection
}

/**
 * The service takes only the whole list, with one set of limits for a print point. Whatever the user
 * left alone stays as it is there: a colleague's recipients, and the limits of single printers.
 */
export async function changeRecipients(
  distributionId: string,
  change: SelectionChange,
  canSetLimits: boolean,
): Promise<CloudResult<DistributionDetail>> {
  const { get, setRecipients, setLimits } = api.cloud.distributions
  const present = await get(distributionId)
  if (!present.ok) return present
  const { recipients } = present.value
  const inputs = recipientInputs(changedSelection(recipients, change), canSetLimits)
  const saved = await setRecipients(distributionId, inputs)
  if (!saved.ok || !canSetLimits) return saved
  const kept = keptLimits(recipients, saved.value.recipients, change)
  const changes = limitChanges(saved.value.recipients, kept)
  return changes.length > 0 ? setLimits(distributionId, changes) : saved
}

function changedSelection(recipients: Recipients, { before, after }: SelectionChange) {
  const selection = selectionFromRecipients(recipients)
  for (const pointId of new Set([...before.keys(), ...after.keys()])) {
    const entry = after.get(pointId)
    if (entry === before.get(pointId)) continue
    if (entry) selection.set(pointId, entry)
    else selection.delete(pointId)
  }
  return selection
}

/** By the recipients' new ids. */
function keptLimits(earlier: Recipients, recipients: Recipients, change: SelectionChange) {
  const kept = new Map<string, RecipientLimits>()
  for (const { id, printPointId, userId } of recipients) {
    const [before, after] = [change.before.get(printPointId), change.after.get(printPointId)]
    const same = earlier.find(
      (other) => other.printPointId === printPointId && other.userId === userId,
    )
    if (same && before?.limits === after?.limits) kept.set(id, same.limits)
  }
  return kept
}
