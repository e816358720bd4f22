import type {
  CreateTaskRequest,
  DistributionDetail,
  DistributionRecipientInput,
  DistributionStatus,
  PublishedPrintConfig,
  TaskDetail,
} from '@contract/index'
import type { CloudSource } from '@/core/document/cloudSource'

/** Ties a project to what was published from it. */
export type PublisherLink = Extract<CloudSource, { kind: 'publisher' }>

export interface TaskPublishRequest extends Omit<
  CreateTaskRequest,
  'templateVersionId' | 'datasetVersionId'
> {
  /** The task that gets a new revision; absent publishes a new task. */
  existingTaskId?: string
  expectedRevision?: number
}

export interface PublishRequest {
  templateFileText: string
  datasetSnapshotText: string
  task: TaskPublishRequest
  link: PublisherLink | null
}

export interface PublishTaskFromVersionsRequest {
  templateVersionId: string
  datasetVersionId: string
  task: TaskPublishRequest
}

export interface PublishedTask {
  task: TaskDetail
  link: PublisherLink
}

/** Versions that the library holds already, or a project that is uploaded first. */
export type ContentSource =
  | {
      kind: 'versions'
      templateVersionId: string
      extraTemplateVersionIds?: string[]
      datasetVersionId: string
    }
  | {
      kind: 'project'
      templateFileText: string
      extraTemplates?: { templateFileText: string }[]
      datasetSnapshotText: string
      link: PublisherLink | null
    }

export interface DistributionCreateRequest {
  name: string
  source: ContentSource
  printConfig: PublishedPrintConfig
  recipients: DistributionRecipientInput[]
  note?: string
}

export interface DistributionRevisionRequest {
  expectedRevision: number
  source: ContentSource
  printConfig: PublishedPrintConfig
  note?: string
}

export interface PublishedDistribution {
  distribution: DistributionDetail
  /** Null when the content came from the library. */
  link: PublisherLink | null
}

export interface DistributionListQuery {
  status?: DistributionStatus
  q?: string
  cursor?: string
}
