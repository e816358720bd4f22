/*
 * Turns a cached task package into the open project. Fetching prefers the working copy that came
 * with the package, if it belongs to this account and to exactly this revision, and otherwise
 * builds a project from the template and data set. Showing gets a digest first, because the search
 * for a newer backup needs it, and asks whether the open project is untouched only after that last
 * wait, just before the stores are replaced.
 */
import type { CachedTaskPackage } from '@bridge/cloud/contentRecords'
import { buildTaskProject } from '@/core/cloudPackages/taskProject'
import { readCloudSource } from '@/core/document/cloudSource'
import { parseProject } from '@/core/document/parseProject'
import { projectText } from '@/core/document/projectText'
import type { Project } from '@/core/document/records'
import type { ProjectContext } from '../projectContext'
import { logFailure } from '../projectLog'
import type { recovery } from '../recovery'
import { incomingProject, type showing } from '../applyProject'
import type { CloudOpenResult } from './cloudContract'
import { digestWorkingText, type OpenFromCloud } from './cloudOpening'

type TaskOpeningServices = ReturnType<typeof showing> &
  Pick<ReturnType<typeof recovery>, 'recoverNewer'> & { readonly openFromCloud: OpenFromCloud }

interface TaskCopy {
  readonly project: Project
  readonly path: string
  /** Null: it was built just now and has no file yet. */
  readonly text: string | null
}

/** Opens a revision of a task as this account's working copy of it. */
export function taskOpening({ recent }: ProjectContext, services: TaskOpeningServices) {
  const { openFromCloud, recoverNewer, applyProject, selectModeAfterProjectOpen } = services

  async function show(copy: TaskCopy, isUntouched: () => boolean): Promise<CloudOpenResult> {
    const { project, path, text } = copy
    // A reused copy is only digested. A newly built one is written here, before the check for
    // edits, so its file exists even when the opening is then cancelled.
    const sha256 = text === null ? await write(copy) : await digestWorkingText(text)
    const incoming = incomingProject(project, path, sha256)
    const recovered = await recoverNewer(incoming)
    if (!isUntouched()) return { ok: false, code: 'CANCELLED' }
    // A copy that could not be written is written by the next save.
    const withChanges = recovered !== null || sha256 === null
    // Nobody else writes it: where it was built anew, that is no version to ask about.
    applyProject({ ...(recovered ?? incoming), sha256 }, { withChanges })
    await recent.setLastOpened(path)
    selectModeAfterProjectOpen()
    return { ok: true }
  }

  /** Without a revision the newest that can be had opens. */
  return function openCloudTask(taskId: string, taskRevision?: number) {
    return openFromCloud({
      action: '打开云端任务',
      async fetch(userId) {
        const answer = await api.cloud.openTask(taskId, taskRevision)
        if (!answer.ok) return answer.code
        // Only a null from the first leads to building. An error thrown while building is not
        // caught here and goes on to openFromCloud.
        return reusedCopy(answer.value, userId) ?? builtCopy(answer.value, userId)
      },
      show,
    })
  }
}

function reusedCopy(cached: CachedTaskPackage, userId: string): TaskCopy | null {
  const { manifest, workingCopyPath: path, workingCopyText: text } = cached
  if (text === null) return null
  // Text that cannot be parsed is logged and treated like no copy at all, so a damaged file does
  // not keep the task from opening.
  try {
    const { project } = parseProject(text)
    const source = readCloudSource(project.cloud)
    // The revision must be equal, not just recent enough: a copy made of revision 1 is not reused
    // for a package of revision 2, which gets a project built from its own data.
    const isOwn =
      source?.kind === 'task' &&
      source.taskId === manifest.taskId &&
      source.revision === manifest.revision &&
      source.teamId === manifest.teamId &&
      source.userId === userId
    return isOwn ? { project, path, text } : null
  } catch (error) {
    logFailure('读取云端任务工作副本，改用任务包重新生成', error)
    return null
  }
}

function builtCopy(cached: CachedTaskPackage, userId: string): TaskCopy {
  const { manifest, templateText, datasetText, workingCopyPath: path } = cached
  return {
    project: buildTaskProject(manifest, templateText, datasetText, userId),
    path,
    text: null,
  }
}

/**
 * A refused write is not an error here. The null makes show mark the project as changed, so the
 * content still counts as unsaved.
 */
async function write({ project, path }: TaskCopy): Promise<string | null> {
  const answer = await api.file.writeWithDigest(path, projectText(project))
  return answer.ok ? answer.data.sha256 : null
}
