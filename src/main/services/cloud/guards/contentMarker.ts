/*
 * Finds out whose copy of which task or shared template a project or a print job's record is. Both
 * sources give the same marker shape, so one set of rules can serve them. A project is unknown
 * data and is checked member by member, while the typed record is only rearranged.
 */
import { isRecord } from '@/core/document/jsonRecord'
import { isPositiveInteger } from '@bridge/checks/cloudPayloads'
import type { PrintJobHome } from '@bridge/records'

/** Whose copy of which task or shared template a project says it is. */
export type CloudContentMarker = { teamId: string; userId: string; revision: number | null } & (
  { kind: 'task'; taskId: string } | { kind: 'shared'; distributionId: string }
)

export function markerOfProject(project: unknown): CloudContentMarker | null {
  return isRecord(project) ? markerOfValue(project.cloud) : null
}

export function markerOfCopy(copy: NonNullable<PrintJobHome['cloud']>): CloudContentMarker {
  const { teamId, userId, context } = copy
  const owner = { teamId, userId }
  if (context.kind === 'task') {
    return { kind: 'task', ...owner, taskId: context.taskId, revision: context.taskRevision }
  }
  const { distributionId, revision } = context
  return { kind: 'shared', ...owner, distributionId, revision }
}

/** Asks less than `readCloudSource`: leaving members out must not free a project of its rules. */
function markerOfValue(value: unknown): CloudContentMarker | null {
  if (!isRecord(value)) return null
  const { kind, teamId, userId, taskId, distributionId } = value
  // Without both owners it is no copy: a publisher's project that names only its team stays an
  // ordinary one.
  if (!isId(teamId) || !isId(userId)) return null
  // A missing or malformed revision becomes null, and the marker still counts.
  const revision = isPositiveInteger(value.revision) ? value.revision : null
  if (kind === 'task' && isId(taskId)) return { kind, teamId, userId, taskId, revision }
  if (kind !== 'shared' || !isId(distributionId)) return null
  return { kind, teamId, userId, distributionId, revision }
}

function isId(value: unknown): value is string {
  return typeof value === 'string' && value !== ''
}
