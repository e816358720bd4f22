import type { CloudErrorCode } from '@bridge/cloud/cloudResult'
import type { AccountRuntime } from '../accounts/accountRuntime'
import { CloudRequestError, errorCodeOf, isSessionLost } from '../http/cloudRequestError'

interface RevisionSearch<Package> {
  target: number
  read: (revision: number) => Promise<Package | null>
  /** Null when nothing may be asked of the service. */
  download: (() => Promise<void>) | null
  /** Null when exactly this revision is wanted. */
  cachedRevisions: (() => Promise<number[]>) | null
}

/**
 * From the cache, else from the service, else the newest older one in the cache: a print point
 * goes on printing while a new revision has not reached it.
 */
export async function findRevision<Package>({
  target,
  read,
  download,
  cachedRevisions,
}: RevisionSearch<Package>): Promise<Package> {
  let found = await read(target)
  let code: CloudErrorCode = 'CACHE_MISSING'
  if (!found && download) {
    try {
      await download()
      found = await read(target)
    } catch (error) {
      const failed = errorCodeOf(error)
      if (failed !== 'NETWORK_OFFLINE' && !isSessionLost(failed)) code = failed
    }
  }
  const older = found
    ? []
    : ((await cachedRevisions?.()) ?? []).filter((revision) => revision < target)
  for (const revision of older.toSorted((a, b) => b - a)) found ??= await read(revision)
  if (!found) throw new CloudRequestError(code)
  return found
}

/** Without a list of permissions nothing is refused. */
export async function assertMayOpenAssigned(runtime: AccountRuntime): Promise<void> {
  const permissions = await runtime.localPermissions()
  if (permissions && !permissions.codes.includes('print.open_assigned'))
    throw new CloudRequestError('FORBIDDEN')
}
