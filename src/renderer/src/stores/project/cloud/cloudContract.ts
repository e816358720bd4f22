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

/** None of them throws. Without a revision the newest that can be had opens. */
export interface WorkingCopyActions {
  openCloudTask(taskId: string, taskRevision?: number): Promise<CloudOpenResult>
  openCloudDistribution(
    distributionId: string,
    revision?: number,
    desktop?: 'receive' | 'update',
  ): Promise<CloudOpenResult>
  switchSharedTemplateToLatest(): Promise<CloudOpenResult>
  saveLocalCopyThenSwitch(): Promise<CloudOpenResult>
  refreshSharedTemplate(): Promise<void>
  /** Whether the sheet holds work that another revision would throw away. */
  sharedHasPendingChanges(): Promise<boolean>
  acknowledgeDesktopUpdate(): void
}
