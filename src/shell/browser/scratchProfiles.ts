import { readdirSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { join } from 'node:path'

/** Removes what the browsers of an earlier run left behind when it ended. */
export function clearProfiles(folder: string) {
  for (const name of listFolder(folder)) void removeProfile(join(folder, name))
}

/** The last process of a browser may still write into it: the next run tries again. */
export function removeProfile(folder: string): Promise<void> {
  return rm(folder, { recursive: true, force: true }).catch(() => {})
}

function listFolder(folder: string): string[] {
  try {
    return readdirSync(folder)
  } catch {
    return []
  }
}
