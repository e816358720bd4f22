import { isDeepStrictEqual } from 'node:util'
import type { CachedTaskPackage } from '@bridge/cloud/contentRecords'
import { TaskPackageValidationError } from '@/core/cloudPackages/packageChecks'
import { buildTaskProject } from '@/core/cloudPackages/taskProject'
import type { Project } from '@/core/document/records'
import type { AccountRuntime } from '../accounts/accountRuntime'
import { copyFileOf } from '../revisions/copyWork'
import { nextCopy, type KeptRevisions } from '../revisions/nextCopy'
import type { ClientContext } from './cloudClientDeps'

/** Null: the page builds it as the office sent it, or goes on with the one that is there. */
export async function nextTaskCopy(
  { content, copyWork }: ClientContext,
  runtime: AccountRuntime,
  cached: CachedTaskPackage,
): Promise<Project | null> {
  const { teamId, userId, files } = runtime
  const { taskId, revision } = cached.manifest
  const { taskCache } = files
  const sentProject = ({ manifest, templateText, datasetText }: CachedTaskPackage) =>
    buildTaskProject(manifest, templateText, datasetText, userId)
  const kept: KeptRevisions = {
    numbers: () => taskCache.revisionsOnDisk(teamId, userId, taskId),
    copyOf: async (number) =>
      copyFileOf(await taskCache.readWorkingCopy(teamId, userId, taskId, number)),
    async sentProject(number) {
      const sent = await taskCache.readPackage(teamId, userId, taskId, number).catch(() => null)
      return sent && sentProject(sent)
    },
    isOpen: (number) =>
      isDeepStrictEqual(content.of(runtime), { kind: 'task', taskId, revision: number }),
    keepsCells: async () => false,
  }
  const next = { revision, copy: copyFileOf(cached), project: () => sentProject(cached) }
  return nextCopy(copyWork, kept, next).catch((error: unknown) => {
    // The page finds that too, and has the words for it.
    if (error instanceof TaskPackageValidationError) return null
    throw error
  })
}
