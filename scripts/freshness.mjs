/*
 * Tells whether a brand's last build is still current by comparing the time of its marker file
 * with the times of the sources.
 */
import { readdirSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'

const ROOT = fileURLToPath(new URL('..', import.meta.url))
const SOURCES = ['src', 'brands', 'cloud', 'scripts', 'package.json', 'package-lock.json']

/** Whether the brand was built after the last change of anything it is built from. */
export function isBuilt(brand) {
  const built = statSync(join(ROOT, 'out', brand, 'built'), { throwIfNoEntry: false })
  return (
    built !== undefined && SOURCES.every((path) => !changedAfter(join(ROOT, path), built.mtimeMs))
  )
}

/**
 * A path that does not exist counts as unchanged. A folder's own time is compared too, which
 * catches entries deleted from it.
 */
function changedAfter(path, time) {
  const found = statSync(path, { throwIfNoEntry: false })
  if (!found) return false
  if (found.mtimeMs > time) return true
  return (
    found.isDirectory() && readdirSync(path).some((name) => changedAfter(join(path, name), time))
  )
}
