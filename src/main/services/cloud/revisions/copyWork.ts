import { appConfig } from '@/config/appConfig'
import { readRevisionMerge } from '@/core/cloudPackages/mergeRevision'
import { withoutBase } from '@/core/document/backupBase'
import { letterColumns } from '@/core/document/letterColumns'
import { parseProject } from '@/core/document/parseProject'
import type { Project } from '@/core/document/records'
import { PREFERENCE_KEYS } from '@/core/preferenceKeys'
import { withJobs } from '@/core/printJobs/withJobs'
import type { AutosaveService } from '@main/services/autosave/autosaveService'
import type { PrintJobs } from '@main/services/printJobs/printJobs'
import type { SettingsStore } from '@main/services/settings/settingsStore'

export interface CopyFile {
  readonly path: string
  readonly text: string
}

/** Null for a revision without one. */
export function copyFileOf(cached: {
  readonly workingCopyPath: string
  readonly workingCopyText: string | null
}): CopyFile | null {
  const { workingCopyPath: path, workingCopyText: text } = cached
  return text === null ? null : { path, text }
}

/** All that was done in a working copy, be it in its file or not. */
export interface CopyWork {
  readonly project: Project
  /** False for one that is as it was made: it holds no work of its own. */
  readonly isBegun: boolean
  /** Labels of it are coming out right now. */
  readonly isPrinting: boolean
}

export type CopyWorkReader = ReturnType<typeof createCopyWorkReader>

interface CopyWorkSources {
  readonly autosave: Pick<AutosaveService, 'check' | 'read'>
  readonly printJobs: Pick<PrintJobs, 'unsavedJobs'>
  readonly settings: Pick<SettingsStore, 'get'>
}

/** A file may lack what a crash left in its backup, and jobs that ended after it was closed. */
export function createCopyWorkReader({ autosave, printJobs, settings }: CopyWorkSources) {
  function clearsQuantities(): boolean {
    const { autoClearQtyAfterPrint: byDefault } = appConfig.preferenceDefaults
    const chosen = settings.get(PREFERENCE_KEYS.autoClearQtyAfterPrint)
    return typeof chosen === 'boolean' ? chosen : byDefault
  }

  /** The page that shows a project has settled its unsaved work already: its backup does not count. */
  async function read({ path, text }: CopyFile, { isOpen = false } = {}): Promise<CopyWork> {
    const file = letterColumns(parseProject(text).project)
    const backup = isOpen ? null : await newerBackup(path)
    const project = backup ?? file
    const { jobs, isPrinting } = await printJobs.unsavedJobs(path, file.meta.createdAt)
    const known = new Set(project.printLogs.map(({ id }) => id))
    const unknown = jobs.flatMap(({ jobId, sum }) => (known.has(jobId) ? [] : (sum ?? [])))
    return {
      project: withJobs(project, unknown, { clearsQuantities: clearsQuantities() }),
      isBegun: isPrinting || jobs.length > 0 || backup !== null || isSaved(file),
      isPrinting,
    }
  }

  async function newerBackup(path: string): Promise<Project | null> {
    const state = await autosave.check(path)
    const answer = state.ok && state.data.newer ? await autosave.read(path) : null
    return answer?.ok ? letterColumns(withoutBase(parseProject(answer.data).project).project) : null
  }

  return { read, clearsQuantities }
}

/** Every save moves the time of the last change. */
function isSaved({ meta, cloud }: Project): boolean {
  return meta.updatedAt !== (readRevisionMerge(cloud)?.at ?? meta.createdAt)
}
