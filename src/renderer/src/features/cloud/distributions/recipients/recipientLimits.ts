import type {
  DistributionRecipient,
  DistributionRecipientInput,
  RecipientLimits,
  RecipientLimitsChange,
} from '@contract/index'
import { scene } from '@/config/scene'
import { selectionFromRecipients, type RecipientSelection } from '@/core/cloudRules/recipients'

export const limitKeys = ['allowQtyEdit', 'allowCellEdit', 'allowExport'] as const

export const DEFAULT_LIMITS: Readonly<RecipientLimits> = Object.freeze({
  allowQtyEdit: true,
  allowCellEdit: false,
  allowExport: false,
})

/** Whoever may not set limits sends none, and the service gives the default ones. */
export function recipientInputs(
  selection: RecipientSelection,
  canSetLimits: boolean,
): DistributionRecipientInput[] {
  return [...selection].map(([printPointId, { userIds, limits }]) => ({
    printPointId,
    ...(userIds.length > 0 && { userIds: [...new Set(userIds)] }),
    ...(canSetLimits && { limits: { ...limits } }),
  }))
}

/**
 * The complete new list. Operators with different limits keep them at a print point that was left as
 * it is: there, each of them stands in an input of his own.
 */
export function changedRecipientInputs(
  recipients: readonly DistributionRecipient[],
  { before, after }: { before: RecipientSelection; after: RecipientSelection },
  canSetLimits: boolean,
): DistributionRecipientInput[] {
  return [...after].flatMap(([pointId, entry]) => {
    const own = recipients.filter(({ printPointId }) => printPointId === pointId)
    const areDifferent = own.some(({ limits }) => !limitsEqual(limits, entry.limits))
    const keepsOwnLimits = canSetLimits && areDifferent && entry === before.get(pointId)
    const selections = keepsOwnLimits
      ? own.map((each) => selectionFromRecipients([each]))
      : [new Map([[pointId, entry]])]
    return selections.flatMap((each) => recipientInputs(each, canSetLimits))
  })
}

export function limitChanges(
  recipients: readonly DistributionRecipient[],
  edited: ReadonlyMap<string, RecipientLimits>,
): RecipientLimitsChange[] {
  return recipients.flatMap((recipient) => {
    const limits = edited.get(recipient.id)
    return limits && !limitsEqual(limits, recipient.limits)
      ? { recipientId: recipient.id, limits: { ...limits } }
      : []
  })
}

export function limitsSummary({ allowQtyEdit, allowCellEdit, allowExport }: RecipientLimits) {
  return scene.cloud.distributions.recipients.limitsSummary(
    allowQtyEdit,
    allowCellEdit,
    allowExport,
  )
}

function limitsEqual(left: RecipientLimits, right: RecipientLimits): boolean {
  return limitKeys.every((key) => left[key] === right[key])
}
