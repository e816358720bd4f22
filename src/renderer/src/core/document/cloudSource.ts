import { isRecord, type JsonRecord } from './jsonRecord'

/**
 * What a project's `cloud` key says: it is this computer's copy of a task or of a shared template,
 * or it was published from here.
 */
export type CloudSource =
  | (WorkingCopySource & { kind: 'task'; taskId: string })
  | (WorkingCopySource & { kind: 'shared'; distributionId: string })
  | {
      kind: 'publisher'
      teamId: string
      /** From the project's template ids to those in the cloud. */
      templateLinks: Record<string, string>
      datasetId: string | null
      taskId: string | null
    }

export type SharedSource = Extract<CloudSource, { kind: 'shared' }>

/** The keys by which a project belongs to the cloud. */
interface CloudKeys {
  cloud?: unknown
  receivedSharedDesktop?: unknown
}

interface WorkingCopySource {
  teamId: string
  userId: string
  revision: number
  templateVersionId: string
  datasetVersionId: string
}

/** Null for anything that is not complete: the project is then a plain local file. */
export function readCloudSource(value: unknown): CloudSource | null {
  if (!isRecord(value)) return null
  const { kind, taskId, distributionId } = value
  if (kind === 'publisher') return readPublisher(value)
  const copy = readWorkingCopy(value)
  if (!copy) return null
  if (kind === 'task' && isId(taskId)) return { kind, ...copy, taskId }
  if (kind === 'shared' && isId(distributionId)) return { kind, ...copy, distributionId }
  return null
}

function readWorkingCopy(value: JsonRecord): WorkingCopySource | null {
  const { teamId, userId, revision, templateVersionId, datasetVersionId } = value
  if (!isId(teamId) || !isId(userId) || !isId(templateVersionId) || !isId(datasetVersionId)) {
    return null
  }
  if (typeof revision !== 'number' || !Number.isInteger(revision) || revision < 1) return null
  return { teamId, userId, revision, templateVersionId, datasetVersionId }
}

function readPublisher(value: JsonRecord): CloudSource | null {
  const { teamId, templateLinks, datasetId, taskId } = value
  if (!isId(teamId) || !isTextRecord(templateLinks)) return null
  if (!isIdOrNull(datasetId) || !isIdOrNull(taskId)) return null
  return { kind: 'publisher', teamId, templateLinks: { ...templateLinks }, datasetId, taskId }
}

function isTextRecord(value: unknown): value is Record<string, string> {
  return isRecord(value) && Object.values(value).every((entry) => typeof entry === 'string')
}

function isIdOrNull(value: unknown): value is string | null {
  return value === null || isId(value)
}

function isId(value: unknown): value is string {
  return typeof value === 'string' && value !== ''
}

/**
 * Says which cloud content a project belongs to, null for none. Only a project of the same content
 * may take its place without the checks of an opening.
 */
export function contentAuthority({ cloud, receivedSharedDesktop }: CloudKeys): string | null {
  if (!isRecord(cloud)) return null
  const { kind, teamId, userId, taskId, distributionId, revision } = cloud
  if (kind === 'task') return JSON.stringify([kind, teamId, userId, taskId, revision])
  if (kind !== 'shared') return null
  const isDesktop = receivedSharedDesktop === true
  return JSON.stringify([kind, teamId, userId, distributionId, revision, isDesktop])
}

/** A file on the desktop belongs to whichever colleague has it open; any other stays as it is. */
export function boundTo<T extends CloudKeys>(project: T, open: CloudSource | null): T {
  const { cloud, receivedSharedDesktop } = project
  if (receivedSharedDesktop !== true || open?.kind !== 'shared' || !isRecord(cloud)) return project
  return { ...project, cloud: { ...cloud, userId: open.userId } }
}

export function withoutCloud<T extends CloudKeys>(record: T): T {
  const local = { ...record }
  delete local.cloud
  delete local.receivedSharedDesktop
  return local
}

export function isWorkingCopy(source: CloudSource | null): boolean {
  return source?.kind === 'task' || source?.kind === 'shared'
}

export function isSharedRevision(
  source: CloudSource | null,
  distributionId: string,
  revision: number,
): source is SharedSource {
  return (
    source?.kind === 'shared' &&
    source.distributionId === distributionId &&
    source.revision === revision
  )
}

export function revisionKey(distributionId: string, revision: number): string {
  return `${distributionId}:${revision}`
}
