import { realpath } from 'node:fs/promises'
import { basename, dirname, isAbsolute, join, relative, resolve, sep } from 'node:path'
import { fileURLToPath } from 'node:url'
import { systemCodeOf } from '@main/services/files/fileErrors'

const CASE_INSENSITIVE = process.platform === 'win32' || process.platform === 'darwin'
const MAX_MISSING_LEVELS = 256

/** One file has several spellings. Null for a text that names no place for certain. */
export function normalizeInputPath(raw: string): string | null {
  const path = (/^file:/i.test(raw) ? pathOfUrl(raw) : raw)
    .replace(/^\\\\[?.]\\UNC\\/i, '\\\\')
    .replace(/^\\\\[?.]\\/, '')
  return isAbsolute(path) && !path.includes('\0') ? path : null
}

/** Where the path leads through all links, also when its end does not exist yet. */
export async function realPathOf(path: string): Promise<string | null> {
  const missing: string[] = []
  for (let head = path; missing.length < MAX_MISSING_LEVELS; head = dirname(head)) {
    try {
      return join(await realpath(head), ...missing)
    } catch (error) {
      const code = systemCodeOf(error)
      if (code !== 'ENOENT' && code !== 'ENOTDIR') return null
    }
    if (dirname(head) === head) return resolve(path)
    missing.unshift(basename(head))
  }
  return null
}

/** By the letters alone. With `inclusive` the root itself counts. */
export function within(
  root: string,
  target: string,
  { inclusive }: { inclusive: boolean },
): boolean {
  const way = relative(comparable(root), comparable(target))
  if (way === '') return inclusive
  return way !== '..' && !way.startsWith(`..${sep}`) && !isAbsolute(way)
}

function comparable(path: string): string {
  return CASE_INSENSITIVE ? resolve(path).toLowerCase() : resolve(path)
}

function pathOfUrl(url: string): string {
  try {
    return fileURLToPath(url)
  } catch {
    return ''
  }
}
