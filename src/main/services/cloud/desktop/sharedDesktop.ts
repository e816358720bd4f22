import { isDeepStrictEqual } from 'node:util'
import { parseProject } from '@/core/document/parseProject'
import type { CloudApi } from '@bridge/cloud/cloudApi'
import { fail, ok, type CloudResult } from '@bridge/cloud/cloudResult'
import type { OpenedSharedTemplate } from '@bridge/cloud/contentRecords'
import { assertPath } from '@main/services/files/paths'
import type { Program } from '@main/services/program'
import { sharedDesktopOwner } from './desktopProject'
import { openDesktopShared, type DesktopOpenRequest } from './openDesktopShared'
import { SharedDesktopFiles } from './sharedDesktopFiles'

export type OpenOnDesktop = (
  request: DesktopOpenRequest,
) => Promise<CloudResult<OpenedSharedTemplate>>

/** Null in a product that keeps shared templates in the cache only. */
export function createSharedDesktop(
  backend: CloudApi,
  { shell, files: fileService, log, guards }: Pick<Program, 'shell' | 'files' | 'log' | 'guards'>,
): OpenOnDesktop | null {
  const { desktopExtension: extension } = guards
  if (extension === null) return null
  const files = new SharedDesktopFiles({
    desktop: () => shell.app.folders.desktop,
    dataFolder: shell.app.dataFolder,
    extension,
  })
  const currentOwner = async () => sharedDesktopOwner(await backend.getState())

  async function readChecked(path: string): Promise<string> {
    const action = '打开桌面共享工程'
    assertPath(path)
    await guards.assertReadAllowed(path, action)
    const { content, project } = await fileService.read(path)
    await guards.assertContentAllowed(project, action)
    return content
  }

  return async (request) => {
    const owner = await currentOwner()
    if (!owner) return fail('NOT_LOGGED_IN')
    const stillCurrent = async () => isDeepStrictEqual(await currentOwner(), owner)
    const { distributions } = backend
    const opened = await openDesktopShared(
      { files, distributions, owner, stillCurrent, readChecked, warn: log.warn },
      request,
    )
    if (!opened.ok) return opened
    const content = opened.value.workingCopyText
    const workingCopyText = (await guards.textAsSent(parseProject(content).project)) ?? content
    return ok({ ...opened.value, workingCopyText })
  }
}
