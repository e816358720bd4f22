import { access, mkdir, readFile } from 'node:fs/promises'
import { dirname } from 'node:path'
import { writeFileAtomically } from '@main/services/files/atomicWrite'
import { systemCodeOf } from '@main/services/files/fileErrors'
import { presentOrNull } from '@main/services/files/paths'

/** Fails for a missing file and for a damaged one: the caller knows what each means. */
export async function readJsonFile(path: string): Promise<unknown> {
  return JSON.parse(await readFile(path, 'utf8'))
}

/** In one step, into a folder that is made when it is missing. */
export async function writeJsonFile(path: string, value: unknown): Promise<void> {
  await mkdir(dirname(path), { recursive: true })
  await writeFileAtomically(path, JSON.stringify(value, null, 2))
}

export function readTextIfPresent(path: string): Promise<string | null> {
  return presentOrNull(readFile(path, 'utf8'))
}

export function exists(path: string): Promise<boolean> {
  return access(path).then(
    () => true,
    () => false,
  )
}

export function isMissingFile(error: unknown): boolean {
  return systemCodeOf(error) === 'ENOENT'
}
