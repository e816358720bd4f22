import { isDeepStrictEqual } from 'node:util'
import type { CachedTaskPackage } from '@bridge/cloud/contentRecords'
import { TaskPackageValidationError } from '@/core/cloudPackages/packageChecks'
import { buildTaskProject } from '@/core/cloudPackages/taskProject'
import type { Project } from '@/core/document/records'
import type { AccountRuntime } from '../accounts/accountRuntime'
import type { TaskCache } from '../caches/taskCache'
import { copyFileOf } from '../revisions/copyWork'
import { nextCopy, type KeptCopies, type KeptRevisions } from '../revisions/nextCopy'
import type { ClientContext } from './cloudClientDeps'
import { colleaguesOf } from './colleagues'
import { contentPolicy } from './contentPolicy'

/** Null: the page builds it as the office sent it, or goes on with the one that is there. */
export async function nextTaskCopy(
  context: ClientContext,
  runtime: AccountRuntime,
  cached: CachedTaskPackage,
): Promise<Project | null> {
  const { content, copyWork } = context
  const { taskId, revision } = cached.manifest
  const { taskCache } = runtime.files
  const { canEditQty } = await contentPolicy(context, runtime, { kind: 'task', taskId, revision })
  const kept: KeptRevisions = {
    ...keptCopies(taskCache, runtime, taskId),
    colleagues: (canEditQty ? colleaguesOf(context, runtime) : []).map((colleague) =>
      keptCopies(taskCache, colleague, taskId),
    ),
    isOpen: (number) =>
      isDeepStrictEqual(content.of(runtime), { kind: 'task', taskId, revision: number }),
    keepsCells: false,
  }
  const next = {
    revision,
    copy: copyFileOf(cached),
    project: () => projectOf(cached, runtime.userId),
  }
  return nextCopy(copyWork, kept, next).catch((error: unknown) => {
    // The page finds that too, and has the words for it.
    if (error instanceof TaskPackageValidationError) return null
    throw error
  })
}

function keptCopies(
  taskCache: TaskCache,
  { teamId, userId }: { readonly teamId: string; readonly userId: string },
  taskId: string,
): KeptCopies {
  return {
    numbers: () => taskCache.revisionsOnDisk(teamId, userId, taskId),
    copyOf: async (number) =>
      copyFileOf(await taskCache.readWorkingCopy(teamId, userId, taskId, number)),
    async sentProject(number) {
      const sent = await taskCache.readPackage(teamId, userId, taskId, number).catch(() => null)
      return sent && projectOf(sent, userId)
    },
  }
}

function projectOf({ manifest, templateText, datasetText }: CachedTaskPackage, userId: string) {
  return buildTaskProject(manifest, templateText, datasetText, userId)
}
