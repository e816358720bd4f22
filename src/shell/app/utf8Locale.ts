const UTF8 = 'C.UTF-8'

/**
 * For the programs that we start on Linux. Where no language is set they take every name for ASCII:
 * the browser then drops a file with a Chinese name, and the dialogs refuse our texts.
 */
export function ensureUtf8Locale() {
  const { env } = process
  const locale = env.LC_ALL || env.LC_CTYPE || env.LANG || 'C'
  if (process.platform !== 'linux' || (locale !== 'C' && locale !== 'POSIX')) return
  env[env.LC_ALL ? 'LC_ALL' : 'LC_CTYPE'] = UTF8
}
