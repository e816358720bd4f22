import { spawnSync } from 'node:child_process'

const ASCII = 'ANSI_X3.4-1968'
const UTF8 = 'C.UTF-8'

/**
 * For the programs that we start on Linux. Where no language is set, or one that is not installed,
 * they take every name for ASCII: the browser then drops a file with a Chinese name, and the dialogs
 * refuse our texts. Any other language stays, since by it they choose how Chinese is typed.
 */
export function ensureUtf8Locale() {
  if (process.platform !== 'linux') return
  const { stdout } = spawnSync('locale', ['charmap'], { encoding: 'utf8' })
  if (stdout?.trim() === ASCII) process.env[process.env.LC_ALL ? 'LC_ALL' : 'LC_CTYPE'] = UTF8
}
