import { execFileSync } from 'node:child_process'

/**
 * The browser on this profile, or on one in this folder: the oldest process, the others are its own.
 * The link that marks a profile in use may be gone, since a browser that ends late takes it off the
 * next one's.
 */
export function browserPid(folder: string): number {
  const pattern = `--user-data-dir=${folder}([ /]|$)`
  return Number(execFileSync('pgrep', ['-fo', '--', pattern], { encoding: 'utf8' }))
}

export function isRunning(pid: number): boolean {
  try {
    process.kill(pid, 0)
    return true
  } catch {
    return false
  }
}
