import { parseProject, serializeProject } from '@/core/document/parseProject'
import { digestWorkingText } from './cloud/cloudOpening'
import type { ProjectContext } from './projectContext'
import type { PrepareFile, ProjectActions, ProductFileSyncOutcome } from './projectContract'
import { logFailure } from './projectLog'
import { incomingProject, type showing } from './applyProject'

/** Rewrites a file that follows the online product data, with nobody watching. */
export function boundProductFiles(
  { lifecycle, document, changes, guards }: ProjectContext,
  { applyProject }: Pick<ReturnType<typeof showing>, 'applyProject'>,
): Pick<ProjectActions, 'syncBoundProductFile'> {
  async function rewrite(
    path: string,
    prepare: PrepareFile,
    mayReplace: () => boolean,
  ): Promise<ProductFileSyncOutcome> {
    // Passive: the printer's rules must stay those of the project that is open.
    const current = await api.file.readWithDigest(path, true)
    if (!current.ok) return 'failed'
    const text = await prepare(current.data.content)
    if (text === null) return 'unchanged'
    if (!mayReplace()) return 'deferred'

    const written = await api.file.writeIfUnchanged(path, text, current.data.content)
    if (!written.ok) return 'failed'
    if (!written.data) return 'deferred'
    if (path !== document.filePath.value) return 'updated'

    const onDisk = parseProject(text).project
    const writtenText = serializeProject(onDisk)
    const sha256 = await digestWorkingText(writtenText)
    if (!mayReplace()) {
      // The user has typed meanwhile. His next save must not meet a file that he does not know.
      await api.file.writeIfUnchanged(path, current.data.content, writtenText)
      return 'deferred'
    }
    applyProject(incomingProject(onDisk, path, sha256))
    return 'updated'
  }

  return {
    async syncBoundProductFile(path, activeBlocked, prepare) {
      if (lifecycle.busy.value || !lifecycle.initialized.value) return 'deferred'
      const isOpen = path === document.filePath.value
      const isUntouched = changes.untouched()
      const mayReplace = () => !isOpen || (isUntouched() && !activeBlocked())
      const isOwnedByUser = isOpen && (changes.isDirty.value || !guards.saveAllowed.value)
      if (isOwnedByUser || !mayReplace()) return 'deferred'
      try {
        return await lifecycle.hold(() => rewrite(path, prepare, mayReplace))
      } catch (error) {
        logFailure('自动更新产品资料', error)
        return 'failed'
      }
    },
  }
}
