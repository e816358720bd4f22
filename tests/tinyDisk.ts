import { execFileSync, spawnSync } from 'node:child_process'
import { mkdtempSync, rmdirSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

interface TinyDisk {
  folder: string
  remove: () => void
}

/** A disk of 64 KB; null where this user may not mount one. */
export function mountTinyDisk({ isReadOnly = false } = {}): TinyDisk | null {
  const folder = mkdtempSync(join(tmpdir(), 'tiny-disk-'))
  const words = ['-t', 'tmpfs', '-o', `size=64k,${isReadOnly ? 'ro' : 'rw'}`, 'tiny', folder]
  if (spawnSync('mount', words, { stdio: 'ignore' }).status !== 0) {
    rmdirSync(folder)
    return null
  }
  return {
    folder,
    remove() {
      execFileSync('umount', [folder])
      rmdirSync(folder)
    },
  }
}
