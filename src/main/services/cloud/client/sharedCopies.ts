import { isDeepStrictEqual } from 'node:util'
import { letterColumns } from '@/core/document/letterColumns'
import { parseProject } from '@/core/document/parseProject'
import { projectText } from '@/core/document/projectText'
import type { Project } from '@/core/document/records'
import type { AccountRuntime } from '../accounts/accountRuntime'
import type { CachedSharedPackage } from '../caches/sharedRevisionFiles'
import { CloudRequestError } from '../http/cloudRequestError'
import { buildSharedProject } from './sentRevision'

/** One that is there keeps what the print operator saved in it. */
export async function workingCopyOf(
  runtime: AccountRuntime,
  cached: CachedSharedPackage,
): Promise<string> {
  const { manifest, workingCopyText: saved } = cached
  const sent = await buildSharedProject(runtime, cached)
  if (!sent) throw new CloudRequestError('CACHE_MISSING')
  const text =
    saved === null
      ? projectText(sent)
      : (withSentDesign(parseProject(saved).project, sent) ?? saved)
  if (text !== saved) {
    const { distributionId, revision } = manifest
    await runtime.files.sharedCache.writeWorkingCopy(distributionId, revision, text)
  }
  return text
}

/**
 * Its design is the office's, whatever was written into the file. All else in it is the user's. Null
 * when it has that design.
 */
export function withSentDesign(copy: Project, sent: Project): string | null {
  // The page saves columns under their letters, whatever the package calls them.
  const project = letterColumns(copy)
  const { templates } = letterColumns(sent)
  return isDeepStrictEqual(project.templates, templates)
    ? null
    : JSON.stringify({ ...project, templates })
}
