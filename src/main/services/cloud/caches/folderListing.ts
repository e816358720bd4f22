import type { Dirent } from 'node:fs'
import { lstat, readdir } from 'node:fs/promises'
import { join } from 'node:path'

export async function subfolderNames(folder: string): Promise<string[]> {
  return (await entriesOf(folder)).filter((entry) => entry.isDirectory()).map(({ name }) => name)
}

/** Counts the regular files at any depth; links are neither followed nor counted. */
export async function folderBytes(folder: string): Promise<number> {
  const sizes = await Promise.all(
    (await entriesOf(folder)).map(async (entry) => {
      const path = join(folder, entry.name)
      if (entry.isDirectory()) return folderBytes(path)
      return entry.isFile() ? (await lstat(path)).size : 0
    }),
  )
  return sizes.reduce((sum, size) => sum + size, 0)
}

/** A folder that cannot be listed counts as empty. */
function entriesOf(folder: string): Promise<Dirent[]> {
  return readdir(folder, { withFileTypes: true }).catch(() => [])
}
