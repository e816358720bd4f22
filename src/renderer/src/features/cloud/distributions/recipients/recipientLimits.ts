import type {
  DistributionRecipient,
  DistributionRecipientInput,
  RecipientLimits,
  RecipientLimitsChange,
} from '@contract/index'
import { scene } from '@/config/scene'
import type { RecipientSelection } from '@/core/cloudRules/recipients'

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

export function limitChanges(
  recipients: readonly DistributionRecipient[],
  limitsOf: (recipient: DistributionRecipient) => RecipientLimits | undefined,
): RecipientLimitsChange[] {
  return recipients.flatMap((recipient) => {
    const limits = limitsOf(recipient)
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
