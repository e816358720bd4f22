import { scene } from '@/config/scene'
import { readCloudSource } from '@/core/document/cloudSource'
import { createEmptyProject } from '@/core/document/fillDefaults'
import type { ProjectParseResult } from '@/core/document/parseProject'
import type { Project, SharedLink } from '@/core/document/records'
import { isPointer, parseSharedLink } from '@/core/document/sharedLink'
import { useTemplateStore } from '@/stores/template/templateStore'
import { useUiStore } from '@/stores/ui/uiStore'
import { writeLog } from '../pageLog'
import type { ProjectContext } from './projectContext'

/** A project that is to take the place of the open one. */
export interface IncomingProject extends ProjectParseResult {
  /** Null: it was never saved. */
  readonly path: string | null
  /** The digest of its file as it lies on the disk. */
  readonly sha256: string | null
  /** Newer than its file, or without one. */
  readonly isBackup?: boolean
}

interface ShowOptions {
  /** What it shows is not in its file. */
  readonly withChanges?: boolean
  /** Stands in for a file that could not be opened: why stays on the screen. */
  readonly instead?: boolean
}

export function emptyProject(labelWidthMm?: number, labelHeightMm?: number): IncomingProject {
  return incomingProject(createEmptyProject(labelWidthMm, labelHeightMm), null, null)
}

/** A project whose reading leaves nothing to tell. */
export function incomingProject(
  project: Project,
  path: string | null,
  sha256: string | null,
): IncomingProject {
  return {
    project,
    versionTooNew: false,
    warnings: [],
    templateRecovery: { blankTemplateCreated: false, activeTemplateRepaired: false },
    path,
    sha256,
  }
}

/** Puts projects into the stores. */
export function showing(context: ProjectContext) {
  const { document, changes, guards, autosave, failures, notices, disk, cloud } = context
  const templates = useTemplateStore()
  const ui = useUiStore()

  function applyProject(
    incoming: IncomingProject,
    { withChanges = incoming.isBackup === true, instead = false }: ShowOptions = {},
  ): void {
    const link = linkOf(incoming)
    // Nothing in the file but the link is meant for this version.
    const project = isPointer(link)
      ? { ...createEmptyProject(), sharedLink: link }
      : incoming.project
    const expectedTemplateCount = project.templates.length
    const path = incoming.path
    try {
      changes.ignoring(() => {
        document.sharedLink.value = link
        reportTemplateRecovery(incoming, document.load(project))
        document.filePath.value = path
      })
    } catch (error) {
      const actualTemplateCount = templates.templates.length
      guards.blockSavingForLoadFailure({ path, expectedTemplateCount, actualTemplateCount, error })
      throw error
    } finally {
      cloud.followSource()
    }
    disk.reset(incoming.sha256)
    changes.startOver(withChanges && !isPointer(link))
    if (!instead) failures.clear()
    autosave.autosaveError.value = null
    const actualTemplateCount = templates.templates.length
    if (actualTemplateCount === expectedTemplateCount) guards.allowSaving()
    else guards.blockSavingForLoadFailure({ path, expectedTemplateCount, actualTemplateCount })
    notices.replace(incoming)
    document.loadGeneration.value++
  }

  function selectModeAfterProjectOpen(): void {
    ui.showOpenedProject((templates.activeTemplate?.elements.length ?? 0) > 0)
  }

  return { applyProject, selectModeAfterProjectOpen }
}

function linkOf({ path, project }: IncomingProject): SharedLink | null {
  const isPlainFile = path !== null && readCloudSource(project.cloud) === null
  return isPlainFile ? parseSharedLink(project.sharedLink) : null
}

type TemplateRecovery = ProjectParseResult['templateRecovery']

function reportTemplateRecovery(
  { path, templateRecovery }: IncomingProject,
  loaded: TemplateRecovery,
) {
  const recovery: TemplateRecovery = {
    blankTemplateCreated: templateRecovery.blankTemplateCreated || loaded.blankTemplateCreated,
    activeTemplateRepaired:
      templateRecovery.activeTemplateRepaired || loaded.activeTemplateRepaired,
  }
  if (!recovery.blankTemplateCreated && !recovery.activeTemplateRepaired) return
  const detail = { path: path ?? scene.untitledFileName, ...recovery }
  writeLog('warn', '工程模板引用已自动兜底', detail)
}
