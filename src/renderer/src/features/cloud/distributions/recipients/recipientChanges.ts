import type { CloudResult } from '@bridge/cloud/cloudResult'
import type { DistributionDetail, DistributionRecipient, RecipientLimits } from '@contract/index'
import { selectionFromRecipients, type RecipientSelection } from '@/core/cloudRules/recipients'
import { limitChanges, limitKeys, recipientInputs } from './recipientLimits'

// The service takes the whole list and whole limits, and a colleague may have changed them since they
// were read. So they are read again, and only what the user has changed is put into them.

type Recipients = readonly DistributionRecipient[]
type Answer = Promise<CloudResult<DistributionDetail>>

/** An entry is the same object in both unless the user has changed it. */
export interface SelectionChange {
  readonly before: RecipientSelection
  readonly after: RecipientSelection
}

export async function changeRecipients(
  distributionId: string,
  change: SelectionChange,
  canSetLimits: boolean,
): Answer {
  const { get, setRecipients, setLimits } = api.cloud.distributions
  const present = await get(distributionId)
  if (!present.ok) return present
  const { recipients } = present.value
  const inputs = recipientInputs(changedSelection(recipients, change), canSetLimits)
  const saved = await setRecipients(distributionId, inputs)
  if (!saved.ok || !canSetLimits) return saved
  // A print point goes there with one set of limits, and its printers may have had others.
  const limits = limitChanges(saved.value.recipients, (recipient) => {
    const { before, after } = change
    const { printPointId: pointId } = recipient
    const own = sameIn(recipients, recipient)?.limits
    return own && withChange(own, before.get(pointId)?.limits, after.get(pointId)?.limits)
  })
  return limits.length > 0 ? setLimits(distributionId, limits) : saved
}

/** `edited` is by the ids of `before`. */
export async function changeLimits(
  distributionId: string,
  before: Recipients,
  edited: ReadonlyMap<string, RecipientLimits>,
): Answer {
  const { get, setLimits } = api.cloud.distributions
  const present = await get(distributionId)
  if (!present.ok) return present
  const limits = limitChanges(present.value.recipients, (recipient) => {
    const known = sameIn(before, recipient)
    return withChange(recipient.limits, known?.limits, known && edited.get(known.id))
  })
  return limits.length > 0 ? setLimits(distributionId, limits) : present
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

/** Its id is another after each change of the list. */
function sameIn(recipients: Recipients, { printPointId, userId }: DistributionRecipient) {
  return recipients.find((other) => other.printPointId === printPointId && other.userId === userId)
}

function withChange(
  own: RecipientLimits,
  before: RecipientLimits | undefined,
  after: RecipientLimits | undefined,
): RecipientLimits {
  const limits = { ...own }
  for (const key of limitKeys) {
    if (after && after[key] !== before?.[key]) limits[key] = after[key]
  }
  return limits
}
