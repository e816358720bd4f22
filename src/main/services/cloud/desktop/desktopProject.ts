import { isDeepStrictEqual } from 'node:util'
import { isRecord, parseJson } from '@/core/document/jsonRecord'
import type { CloudState } from '@bridge/cloud/cloudState'
import type { OpenedSharedTemplate } from '@bridge/cloud/contentRecords'
import { markerOfProject } from '../guards/contentMarker'

/** Whose desktop file it is for now. The file itself belongs to the whole team. */
export interface SharedDesktopOwner {
  accountKey: string
  teamId: string
  userId: string
}

const MAX_STEM_LENGTH = 100
/** Linux takes 255 bytes for a name, and that of the file's backup is longer still. */
const MAX_STEM_BYTES = process.platform === 'linux' ? 210 : Infinity

export function sharedDesktopOwner({ identity, session }: CloudState): SharedDesktopOwner | null {
  if (identity.kind !== 'account' || !session) return null
  return { accountKey: identity.accountKey, teamId: session.team.id, userId: session.user.id }
}

export function desktopName(templateName: string, extension: string, number: number): string {
  const plain = templateName
    // oxlint-disable-next-line no-control-regex -- no file system takes them in a name
    .replace(/[<>:"/\\|?*\u0000-\u001f]/g, ' ')
    .trim()
    .replace(/[. ]+$/, '')
  const stem = Array.from(plain).slice(0, MAX_STEM_LENGTH)
  while (Buffer.byteLength(stem.join('')) > MAX_STEM_BYTES) stem.pop()
  return `共享 - ${stem.join('')}${number > 1 ? ` (${number})` : ''}.${extension}`
}

/** The project under the owner's name. Null unless it is his team's desktop file of that distribution. */
export function rebindDesktopShared(
  projectText: string,
  owner: SharedDesktopOwner,
  distributionId: string,
): { text: string; revision: number } | null {
  const project = parseJson(projectText)
  if (!isRecord(project) || project.receivedSharedDesktop !== true || !isRecord(project.cloud))
    return null
  const marker = markerOfProject(project)
  if (marker?.kind !== 'shared' || marker.revision === null) return null
  if (marker.distributionId !== distributionId || marker.teamId !== owner.teamId) return null
  const text = JSON.stringify({ ...project, cloud: { ...project.cloud, userId: owner.userId } })
  return { text, revision: marker.revision }
}

/** The project of a desktop file as a working copy in its owner's cache. */
export function cachedTextOf(desktopText: string): string {
  const { receivedSharedDesktop: _, ...project } = JSON.parse(desktopText)
  return JSON.stringify(project)
}

/** Null unless the working copy is the owner's, of this very revision, and may be printed. */
export function desktopTextOf(
  { manifest, workingCopyText, access }: OpenedSharedTemplate,
  { teamId, userId }: SharedDesktopOwner,
): string | null {
  const project = parseJson(workingCopyText)
  const { distributionId, revision } = manifest
  const isOwn = isDeepStrictEqual(markerOfProject(project), {
    kind: 'shared',
    teamId,
    userId,
    distributionId,
    revision,
  })
  if (!isRecord(project) || !isOwn || access.status !== 'active') return null
  return JSON.stringify({ ...project, receivedSharedDesktop: true })
}
