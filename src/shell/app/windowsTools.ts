import { join } from 'node:path'

const PLACES = {
  powershell: 'System32/WindowsPowerShell/v1.0/powershell.exe',
  rundll32: 'System32/rundll32.exe',
  reg: 'System32/reg.exe',
  explorer: 'explorer.exe',
}

/**
 * Windows looks for a bare name in the working folder first. After a double click that is the
 * project's folder, into which anybody may have put a program.
 */
export function windowsTool(name: keyof typeof PLACES): string {
  return join(process.env.SystemRoot || 'C:\\Windows', PLACES[name])
}
