import { spawnSync } from 'node:child_process'

const ASCII = 'ANSI_X3.4-1968'

/**
 * For the programs that we start on Linux. Where no language is set, or one that is not installed,
 * they take every name for ASCII: the browser then drops a file with a Chinese name, and the dialogs
 * refuse our texts. Any other language stays, since by it they choose how Chinese is typed.
 */
export function ensureUtf8Locale() {
  if (process.platform !== 'linux') return
  const { stdout } = spawnSync('locale', ['charmap'], { encoding: 'utf8' })
  // One setting that is not installed makes a program ignore all others, so this replaces them all.
  if (stdout?.trim() === ASCII) process.env.LC_ALL = 'C.UTF-8'
}
