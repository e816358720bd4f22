import type { CloudState } from '@bridge/cloud/cloudState'
import type { DistributionDetail, PermissionCode } from '@contract/index'
import { hasPermissionCode } from './cloudGates'

interface DistributionActionFlags {
  create: boolean
  publishVersion: boolean
  rename: boolean
  assign: boolean
  setLimits: boolean
  status: boolean
  viewUsage: boolean
  /** It has recipients outside the account's data scope, so nothing of it may be changed. */
  scopeLocked: boolean
}

/** `distribution` is null for one that is not created yet. */
export function distributionActions(
  state: CloudState | null,
  distribution: Pick<DistributionDetail, 'status' | 'outOfScopeRecipientCount'> | null,
): DistributionActionFlags {
  const scopeLocked = distribution !== null && distribution.outOfScopeRecipientCount > 0
  const mayChange = (code: PermissionCode) => !scopeLocked && hasPermissionCode(state, code)
  return {
    create: hasPermissionCode(state, 'distributions.create'),
    publishVersion:
      mayChange('distributions.publish_version') && distribution?.status !== 'disabled',
    rename: mayChange('distributions.publish_version'),
    assign: mayChange('distributions.assign'),
    setLimits: mayChange('distributions.set_limits'),
    status: mayChange('distributions.status'),
    viewUsage: hasPermissionCode(state, 'distributions.view_usage'),
    scopeLocked,
  }
}
