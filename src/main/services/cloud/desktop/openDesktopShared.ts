import type { CloudDistributionsApi } from '@bridge/cloud/cloudApi'
import { fail, ok, type CloudResult } from '@bridge/cloud/cloudResult'
import type { OpenedSharedTemplate, SharedDesktopMode } from '@bridge/cloud/contentRecords'
import { isCloudForbidden } from '../fileGuards'
import { rebindDesktopShared } from './desktopProject'
import type { DesktopFile, Recipient, SharedDesktopFiles } from './sharedDesktopFiles'

interface DesktopOpening extends Recipient {
  files: SharedDesktopFiles
  distributions: Pick<CloudDistributionsApi, 'openShared' | 'listShared'>
  /** Reads through the guards. */
  readChecked: (path: string) => Promise<string>
  warn: (message: string, detail: unknown) => void
}

export interface DesktopOpenRequest {
  mode: SharedDesktopMode['mode']
  distributionId: string
  revision?: number
  path?: string
}

type Opened = CloudResult<OpenedSharedTemplate>

/** After every wait the identity is asked for again: no account gets what another has opened. */
export async function openDesktopShared(
  opening: DesktopOpening,
  request: DesktopOpenRequest,
): Promise<Opened> {
  try {
    return await (request.mode === 'file' ? openFile(opening, request) : receive(opening, request))
  } catch (error) {
    if (isCloudForbidden(error)) return fail('FORBIDDEN')
    opening.warn('保存或打开桌面共享工程失败', error)
    return fail('DESKTOP_SHARED_WRITE_FAILED')
  }
}

async function openFile(
  opening: DesktopOpening,
  { distributionId, revision, path }: DesktopOpenRequest,
): Promise<Opened> {
  const { files, owner, distributions } = opening
  if (!path) return fail('NOT_FOUND')
  const project = rebindDesktopShared(await opening.readChecked(path), owner, distributionId)
  if (!project || project.revision !== revision) return fail('FORBIDDEN')
  const opened = await openForOwner(opening, distributionId, revision)
  if (!opened.ok) {
    if (opened.code !== 'NOT_FOUND') return opened
    // A colleague's account may have a revision that has not reached this one.
    const listed = await distributions.listShared()
    return listed.ok && listed.value.some(({ id }) => id === distributionId)
      ? fail('CACHE_MISSING')
      : opened
  }
  // Updates then land in this file, wherever the user has moved it.
  await files.receipts
    .remember(owner, distributionId, { path, revision })
    .catch((error: unknown) => opening.warn('记录桌面共享工程位置失败', error))
  return ok(inFile(opened.value, { path, ...project }))
}

async function receive(
  opening: DesktopOpening,
  { mode, distributionId, revision }: DesktopOpenRequest,
): Promise<Opened> {
  const { files, owner } = opening
  const located = await files.locate(owner, distributionId)
  const kept = mode === 'receive' ? located : null
  const opened = await openForOwner(opening, distributionId, kept?.revision ?? revision)
  if (!opened.ok) return opened
  const { value } = opened
  if (mode === 'receive') return ok(inFile(value, kept ?? (await files.create(opening, value))))
  try {
    if (!located) return ok(inFile(value, await files.create(opening, value)))
    return await update(opening, located, value)
  } catch (error) {
    if (!(await opening.stillCurrent())) return fail('NOT_LOGGED_IN')
    opening.warn('桌面共享工程更新失败，继续打开分发的工作副本', error)
    return ok({ ...value, desktopUpdate: 'failed' })
  }
}

async function update(
  opening: DesktopOpening,
  located: DesktopFile,
  opened: OpenedSharedTemplate,
): Promise<Opened> {
  const { revision } = opened.manifest
  if (located.revision > revision) return fail('CACHE_MISSING')
  // A colleague may have brought it there before, and have worked in it since.
  const file =
    located.revision === revision
      ? located
      : await opening.files.replace(opening, located.path, opened)
  return ok({ ...inFile(opened, file), desktopUpdate: 'updated' })
}

async function openForOwner(
  { distributions, stillCurrent }: DesktopOpening,
  distributionId: string,
  revision?: number,
): Promise<Opened> {
  if (!(await stillCurrent())) return fail('NOT_LOGGED_IN')
  const opened = await distributions.openShared(distributionId, revision)
  return opened.ok && !(await stillCurrent()) ? fail('NOT_LOGGED_IN') : opened
}

function inFile(opened: OpenedSharedTemplate, { path, text }: DesktopFile): OpenedSharedTemplate {
  return { ...opened, workingCopyPath: path, workingCopyText: text }
}
