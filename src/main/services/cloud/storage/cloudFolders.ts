import { join } from 'node:path'

/** Everything that the cloud keeps on this computer lies below it. */
export function cloudRootOf(dataFolder: string): string {
  return join(dataFolder, 'cloud')
}

/** An account's caches and queues. The ids must have been checked. */
export function userFolderOf(cloudRoot: string, teamId: string, userId: string): string {
  return join(cloudRoot, teamId, userId)
}
