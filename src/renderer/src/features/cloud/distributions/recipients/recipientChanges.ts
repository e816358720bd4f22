import type { CloudResult } from '@bridge/cloud/cloudResult'
import type {
  DistributionDetail,
  DistributionRecipient,
  DistributionRecipientInput,
  RecipientLimits,
} from '@contract/index'
import type { RecipientSelection } from '@/core/cloudRules/recipients'
import { limitChanges, limitKeys } from './recipientLimits'

// The service takes the whole list and whole limits, and a colleague may have changed them since they
// were read. So they are read again, and only what the user has changed is put into them.

type Recipients = readonly DistributionRecipient[]
type Entry = Pick<DistributionRecipient, 'printPointId' | 'userId' | 'limits'>
type Answer = Promise<CloudResult<DistributionDetail>>

/** An entry is the same object in both unless the user has changed it. */
interface SelectionChange {
  readonly before: RecipientSelection
  readonly after: RecipientSelection
}

/** In one request: between two, somebody would hold rights that nobody gave him. */
export async function changeRecipients(
  distributionId: string,
  change: SelectionChange,
  canSetLimits: boolean,
): Answer {
  const { get, setRecipients } = api.cloud.distributions
  const present = await get(distributionId)
  if (!present.ok) return present
  const entries = changedEntries(present.value.recipients, change)
  return setRecipients(distributionId, inputsOf(entries, canSetLimits))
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

function changedEntries(recipients: Recipients, { before, after }: SelectionChange): Entry[] {
  const pointIds = new Set([...recipients.map((each) => each.printPointId), ...after.keys()])
  return [...pointIds].flatMap((printPointId): Entry[] => {
    const [old, chosen] = [before.get(printPointId), after.get(printPointId)]
    if (old === chosen) return recipients.filter((each) => each.printPointId === printPointId)
    if (!chosen) return []
    const userIds = chosen.userIds.length > 0 ? new Set(chosen.userIds) : [null]
    return [...userIds].map((userId) => {
      const own = sameIn(recipients, { printPointId, userId })?.limits
      const limits = own ? withChange(own, old?.limits, chosen.limits) : chosen.limits
      return { printPointId, userId, limits }
    })
  })
}

/** The operators of a point stand in one input as long as their limits are the same. */
function inputsOf(entries: readonly Entry[], canSetLimits: boolean): DistributionRecipientInput[] {
  const inputs = new Map<string, DistributionRecipientInput>()
  for (const { printPointId, userId, limits } of entries) {
    const ownLimits = canSetLimits && limitKeys.map((key) => limits[key])
    const key = JSON.stringify([printPointId, userId === null, ownLimits])
    inputs.set(key, {
      printPointId,
      ...(userId !== null && { userIds: [...(inputs.get(key)?.userIds ?? []), userId] }),
      ...(canSetLimits && { limits: { ...limits } }),
    })
  }
  return [...inputs.values()]
}

/** Its id is another after each change of the list. */
function sameIn(
  recipients: Recipients,
  { printPointId, userId }: Pick<Entry, 'printPointId' | 'userId'>,
) {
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
