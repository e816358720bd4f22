import type { CloudResultCode } from '@bridge/cloud/cloudResult'
import type { DistributionStatus, RecipientLimits } from '@contract/index'

export type CloudOpenCode = CloudResultCode | 'BUSY' | 'CANCELLED' | 'REVISION_PRINTING'

export type CloudOpenResult =
  /** With a notice about the desktop file shown, the caller shows none of its own. */
  { ok: true; desktopNoticeShown?: true } | { ok: false; code: CloudOpenCode }

export interface OpenedSharedTemplate {
  readonly distributionId: string
  readonly name: string
  readonly openedRevision: number
  readonly latestRevision: number
  /** "removed": the account no longer receives it. */
  readonly status: DistributionStatus | 'removed'
  readonly limits: Readonly<RecipientLimits>
}

export type SharedTemplateUpdate = Pick<
  OpenedSharedTemplate,
  'distributionId' | 'openedRevision' | 'latestRevision'
>
