import { spawnSync } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { escapeHtml } from '@/core/escapeHtml'
import { OFFLINE_FLAGS } from '../browser/browserProcess'
import { findBrowser } from '../findBrowser.mjs'
import { nativeLibrary } from '../native/nativeLibrary'

const ICON_ERROR = 0x10
const SET_FOREGROUND = 0x10000

/**
 * Needs nothing that could have failed before, and returns when the user has closed the box.
 * Without any way to show one, the message goes to the console.
 */
export function showErrorBox(title: string, message: string) {
  if (!showNatively(title, message) && !showInBrowser(title, message)) {
    process.stderr.write(`${title}\n${message}\n`)
  }
}

function showNatively(title: string, message: string): boolean {
  if (process.platform === 'win32') return showOnWindows(title, message)
  if (process.platform === 'darwin') {
    const script = 'on run {heading, body}\ndisplay alert heading message body as critical\nend run'
    return ranToItsEnd('osascript', ['-e', script, title, message])
  }
  return (
    ranToItsEnd('zenity', ['--error', '--no-markup', `--title=${title}`, `--text=${message}`]) ||
    ranToItsEnd('kdialog', ['--title', title, '--error', escapeHtml(message)])
  )
}

function showOnWindows(title: string, message: string): boolean {
  const { library } = nativeLibrary('user32.dll')
  const messageBox = library.func(
    'int __stdcall MessageBoxW(void *owner, str16 text, str16 caption, uint32_t type)',
  )
  return messageBox(null, message, title, ICON_ERROR | SET_FOREGROUND) !== 0
}

/** A box that was closed with Escape ends its command with a code, but it was shown. */
function ranToItsEnd(command: string, args: string[]): boolean {
  const { status } = spawnSync(command, args, { stdio: 'ignore' })
  return status === 0 || status === 1
}

/** A bare Linux machine has no boxes, but it has the browser that shows our windows. */
function showInBrowser(title: string, message: string): boolean {
  const browser = findBrowser()
  if (!browser) return false
  const profile = mkdtempSync(join(tmpdir(), 'velmora-error-'))
  const page = `data:text/html;charset=utf-8,${encodeURIComponent(errorPage(title, message))}`
  const { status } = spawnSync(
    browser,
    [
      `--app=${page}`,
      `--user-data-dir=${profile}`,
      '--no-first-run',
      ...OFFLINE_FLAGS,
      '--window-size=520,320',
      // The sandbox refuses to run for the system's administrator.
      ...(process.getuid?.() === 0 ? ['--no-sandbox', '--test-type'] : []),
    ],
    { stdio: 'ignore' },
  )
  try {
    rmSync(profile, { recursive: true, force: true })
  } catch {
    // The browser's last process may still write into it.
  }
  return status === 0
}

function errorPage(title: string, message: string): string {
  return `<!doctype html><html lang="zh-CN" translate="no"><meta charset="utf-8"><title>${escapeHtml(title)}</title>
<body style="font:14px/1.7 sans-serif;margin:24px"><h1 style="font-size:16px">${escapeHtml(title)}</h1>
<p style="white-space:pre-wrap;word-break:break-all">${escapeHtml(message)}</p>
<button autofocus onclick="window.close()">确定</button>`
}
