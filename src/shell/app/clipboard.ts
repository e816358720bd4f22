/*
 * Reads and clears the system clipboard through command line tools, with the host as the fallback.
 * Each call picks the commands for the platform anew, runs them and judges the exit code. Reading
 * and clearing judge it differently: a failed read can mean an empty clipboard, while a failed
 * clear means the content may still be there.
 */
import type { ShellClipboard } from '../desktopShell'
import { hasCommand, runCommand } from './commands'
import type { ClipboardHost } from './hosts'
import { windowsTool } from './windowsTools'

interface ClipboardCommands {
  read: readonly [command: string, ...args: string[]]
  clear: readonly [command: string, ...args: string[]]
}

/**
 * The output encoding is set to UTF-8 because runCommand decodes output as UTF-8; otherwise
 * Chinese text could arrive garbled. Clearing asks for -Sta since the Windows Forms clipboard
 * works only on a single-threaded apartment thread.
 */
const WINDOWS: ClipboardCommands = {
  read: [
    windowsTool('powershell'),
    '-NoProfile',
    '-Command',
    '[Console]::OutputEncoding = [Text.Encoding]::UTF8; [Console]::Write((Get-Clipboard -Raw))',
  ],
  clear: [
    windowsTool('powershell'),
    '-NoProfile',
    '-Sta',
    '-Command',
    'Add-Type -AssemblyName System.Windows.Forms; [Windows.Forms.Clipboard]::Clear()',
  ],
}

const MAC: ClipboardCommands = {
  read: ['pbpaste'],
  clear: ['osascript', '-e', 'set the clipboard to ""'],
}

const WAYLAND: ClipboardCommands = {
  read: ['wl-paste', '--no-newline', '--type', 'text'],
  clear: ['wl-copy', '--clear'],
}

const X11: ClipboardCommands = {
  read: ['xsel', '--clipboard', '--output'],
  clear: ['xsel', '--clipboard', '--clear'],
}

export function createClipboard(host: ClipboardHost): ShellClipboard {
  return {
    async readText() {
      const commands = systemCommands()
      if (!commands) return host.readClipboardText()
      const [command, ...args] = commands.read
      const { code, output } = await runCommand(command, args)
      // Null means the command did not start or was cut off, so it says nothing about the
      // clipboard.
      if (code === null) return host.readClipboardText()
      // An empty clipboard, or one without text, ends the command with a code.
      return code === 0 ? output : ''
    },
    async clear() {
      const commands = systemCommands()
      if (!commands) return host.clearClipboard()
      const [command, ...args] = commands.clear
      const { code } = await runCommand(command, args)
      // Covers null as well as an error code.
      if (code !== 0) await host.clearClipboard()
    },
  }
}

/** Null on a Linux machine without such commands: a page can do it. */
function systemCommands(): ClipboardCommands | null {
  if (process.platform === 'win32') return WINDOWS
  if (process.platform === 'darwin') return MAC
  // Wayland is tried first, because such a session often sets DISPLAY too.
  if (process.env.WAYLAND_DISPLAY && hasCommand('wl-paste')) return WAYLAND
  return process.env.DISPLAY && hasCommand('xsel') ? X11 : null
}
