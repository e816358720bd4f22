import type { CloudResultCode } from '@bridge/cloud/cloudResult'
import type { DistributionStatus, RecipientLimits } from '@contract/index'
import type { SentOrder } from '@/core/cloudRules/orderProgress'
import type { PrintLog } from '@/core/document/records'

export type CloudOpenCode = CloudResultCode | 'BUSY' | 'CANCELLED'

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

/** What the open revision has changed of an order in work. */
export interface RevisionNotice {
  readonly kind: 'task' | 'shared'
  readonly revision: number
  readonly keptRows: number
  /** Changed rows and new ones. */
  readonly renewedRows: number
  readonly isTemplateChanged: boolean
  /** Labels that were out when its user went on from a colleague's copy: nothing else is told then. */
  readonly handedOver?: number
}

export interface WorkingCopyState {
  /** Null for any other project, and until the account's list has been read. */
  readonly sharedTemplate: OpenedSharedTemplate | null
  readonly sharedTemplateUpdate: SharedTemplateUpdate | null
  /** The desktop file was brought to this revision, and the user has yet to acknowledge it. */
  readonly desktopUpdateRevision: number | null
  /** Null once the user has dismissed it. */
  readonly revisionNotice: RevisionNotice | null
  /** The records of the labels that hang on the garments of the open order. */
  readonly recordsInForce: readonly PrintLog[]
}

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
  /** The open shared template's sheet as the office sent it; null where that is not known. */
  sharedAsSent(): Promise<SentOrder | null>
  acknowledgeDesktopUpdate(): void
  dismissRevisionNotice(): void
  /** To print all of the order once more. False when it cannot be had as it was sent. */
  takeOfficeQuantities(): Promise<boolean>
}
