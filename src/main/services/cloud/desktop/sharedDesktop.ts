import { isDeepStrictEqual } from 'node:util'
import { brand } from '@brands/registry'
import { parseProject } from '@/core/document/parseProject'
import type { CloudApi } from '@bridge/cloud/cloudApi'
import { fail, ok, type CloudResult } from '@bridge/cloud/cloudResult'
import type { OpenedSharedTemplate } from '@bridge/cloud/contentRecords'
import { assertPath } from '@main/services/files/paths'
import type { Program } from '@main/services/program'
import { assertContentAllowed, assertReadAllowed } from '../fileGuards'
import { setSharedDesktopMode } from '../guards/printerPlaces'
import { textAsSent } from '../printerPolicy'
import { sharedDesktopOwner } from './desktopProject'
import { openDesktopShared, type DesktopOpenRequest } from './openDesktopShared'
import { SharedDesktopFiles } from './sharedDesktopFiles'

export type OpenOnDesktop = (
  request: DesktopOpenRequest,
) => Promise<CloudResult<OpenedSharedTemplate>>

/** Null in a product that keeps shared templates in the cache only. */
export function createSharedDesktop(
  backend: CloudApi,
  { shell, files: fileService, log }: Pick<Program, 'shell' | 'files' | 'log'>,
): OpenOnDesktop | null {
  const extension = brand.features.sharedOntoDesktop ? brand.fileTypes.project.extension : null
  setSharedDesktopMode(extension === null ? null : { extension })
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
    await assertReadAllowed(path, action)
    const { content, project } = await fileService.read(path)
    await assertContentAllowed(project, action)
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
    const workingCopyText = (await textAsSent(parseProject(content).project)) ?? content
    return ok({ ...opened.value, workingCopyText })
  }
}
