/*
 * Updates a bound file on disk and, where it is the open project, shows it again by reading the
 * whole file back. The order is plan, check, write, read, check, apply; the outcome tells whether
 * the work was done, put off or failed. A file that is not open ends after the write, as there is
 * nothing on the page to replace.
 */
import { diskReading } from './diskReading'
import type { ProjectContext } from './projectContext'
import type { ProjectActions, ProductFileSyncOutcome } from './projectContract'
import { logFailure } from './projectLog'
import type { showing } from './applyProject'

const DEFERRED = { kind: 'deferred' } as const
const FAILED = { kind: 'failed' } as const

/** Rewrites a file that follows the online product data, with nobody watching. */
export function boundProductFiles(
  context: ProjectContext,
  { applyProject }: Pick<ReturnType<typeof showing>, 'applyProject'>,
): Pick<ProjectActions, 'syncBoundProductFile'> {
  const { lifecycle, document, changes, guards } = context
  const { readDiskProject } = diskReading(context)

  async function rewrite(
    path: string,
    supplier: string | null,
    mayReplace: () => boolean,
  ): Promise<ProductFileSyncOutcome> {
    const planned = await api.dataSource.planBoundFile(path, supplier)
    if (!planned.ok) return FAILED
    if (planned.data.kind !== 'write') return planned.data
    // Last chance to stop before the disk changes. For a file that is not open this check passes
    // without looking at edits.
    if (!mayReplace()) return DEFERRED

    const isOpen = path === document.filePath.value
    const written = await api.dataSource.writeBoundFile(path, isOpen)
    if (!written.ok) return FAILED
    if (!written.data) return DEFERRED
    if (!isOpen) return planned.data

    // Passive: the printer's rules must stay those of the project that is open.
    const onDisk = await readDiskProject(path, { passive: true, isCurrent: () => false })
    // A file that could not be read back ends here too: the project on the page stays, and the
    // caller hears "deferred" instead of "done".
    if (!onDisk || !mayReplace()) {
      // The user has typed meanwhile. His next save must not meet a file that he does not know.
      await api.dataSource.writeBoundFile(path, false)
      return DEFERRED
    }
    applyProject(onDisk)
    return planned.data
  }

  return {
    async syncBoundProductFile(path, supplier, activeBlocked) {
      if (lifecycle.busy.value || !lifecycle.initialized.value) return DEFERRED
      const isOpen = path === document.filePath.value
      const isUntouched = changes.untouched()
      // The two halves guard different things: `isUntouched` covers edits and typing since the
      // start, `activeBlocked` whatever the caller holds against a replacement right now.
      const mayReplace = () => !isOpen || (isUntouched() && !activeBlocked())
      // Unsaved changes from before the start do not show in `isUntouched`, which compares with
      // the revision at its creation, so they are asked for separately.
      const isOwnedByUser = isOpen && (changes.isDirty.value || !guards.saveAllowed.value)
      if (isOwnedByUser || !mayReplace()) return DEFERRED
      try {
        return await lifecycle.hold(() => rewrite(path, supplier, mayReplace))
      } catch (error) {
        logFailure('自动更新产品资料', error)
        return FAILED
      }
    },
  }
}
