/*
 * Replaces the open project with what stands in its file, as long as nobody edits it meanwhile.
 * The content goes from `readDiskProject` through `newestOf`, which may put a newer backup in its
 * place, and `boundTo` to `applyProject`. Until then each wait is followed by `isCurrent`, and a
 * no leaves the open project as it was.
 */
import { diskChangeTexts } from '@/config/diskChangeTexts'
import { boundTo, contentAuthority } from '@/core/document/cloudSource'
import type { Project } from '@/core/document/records'
import { useTemplateStore } from '@/stores/template/templateStore'
import { usePaneStore } from '@/stores/ui/paneStore'
import type { diskReading } from './diskReading'
import type { ProjectContext } from './projectContext'
import type { recovery } from './recovery'
import type { showing } from './applyProject'

export type ReloadFromDisk = ReturnType<typeof reloading>

interface ReloadOptions {
  /** Asked again after every wait. */
  readonly mayReplace: () => boolean
  /** Unsaved changes may go. */
  readonly discard: boolean
}

type ReloadServices = Pick<ReturnType<typeof diskReading>, 'readDiskProject'> &
  Pick<ReturnType<typeof recovery>, 'newestOf'> &
  Pick<ReturnType<typeof showing>, 'applyProject'>

/** Takes the open project anew from its file, which another program has changed. */
export function reloading(
  { document, changes, guards, autosave, notices }: ProjectContext,
  { readDiskProject, newestOf, applyProject }: ReloadServices,
) {
  const panes = usePaneStore()
  const templates = useTemplateStore()

  return async function reloadFromDisk(
    path: string,
    { mayReplace, discard }: ReloadOptions,
  ): Promise<boolean> {
    const activeName = templates.activeTemplate?.name
    // Taken before the first wait, so an edit during a later one counts and ends the reload.
    const isUntouched = changes.untouched()
    const isCurrent = () => mayReplace() && isUntouched()

    const onDisk = await readDiskProject(path, { passive: true, isCurrent })
    if (!onDisk || !isCurrent()) return false
    const loaded = await newestOf(onDisk)
    if (!isCurrent()) return false
    const project = boundTo(loaded.project, document.cloudSource.value)
    // A reload may not change who has authority over the content: the open project stays, and a
    // notice asks for a reopening.
    if (contentAuthority(document.extensions.value) !== contentAuthority(project)) {
      notices.showTransientNotice(diskChangeTexts.reopenForPermissions)
      return false
    }
    // A backup still being written could bring the discarded edits back after the clearing, so it
    // has to end first.
    if (discard && changes.isDirty.value) {
      await autosave.settled()
      if (!isCurrent()) return false
      if (!(await autosave.clearBackup(document.filePath.value)) || !isCurrent()) return false
    }
    // Whoever comes back to the window with a click on a cell types there at once.
    const goBack = panes.grid?.notePlace()
    applyProject({ ...loaded, project: withActiveTemplate(project, activeName) })
    goBack?.()
    // The project has been replaced by now: false here means that its load blocked saving.
    if (guards.saveBlocked.value) return false
    notices.showTransientNotice(diskChangeTexts.updated)
    return true
  }
}

/** The user goes on with the template of the same name. */
function withActiveTemplate(project: Project, name: string | undefined): Project {
  const { templates, activeTemplateId } = project
  // If B was active, B is active again even under a new id; without a B the first template is, and
  // an empty list keeps the id it came with.
  const active = templates.find((template) => template.name === name) ?? templates[0]
  return { ...project, activeTemplateId: active?.id ?? activeTemplateId }
}
