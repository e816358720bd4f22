import { execFile } from 'node:child_process'
import { accessSync, constants } from 'node:fs'
import { delimiter, join } from 'node:path'

export interface CommandResult {
  /** Null when the command did not run to its end. */
  code: number | null
  output: string
}

export interface CommandOptions {
  env?: Record<string, string>
  /** Ends the command. */
  signal?: AbortSignal
}

/** Runs one of the system's own commands. How it ended is the caller's to judge. */
export function runCommand(
  command: string,
  args: readonly string[],
  { env, signal }: CommandOptions = {},
): Promise<CommandResult> {
  return new Promise((resolve) => {
    const options = { env: { ...process.env, ...env }, signal, windowsHide: true }
    execFile(command, args, { ...options, encoding: 'utf8' }, (error, output) => {
      if (!error) resolve({ code: 0, output })
      else resolve({ code: typeof error.code === 'number' ? error.code : null, output })
    })
  })
}

export function hasCommand(name: string): boolean {
  return (process.env.PATH ?? '').split(delimiter).some((folder) => {
    try {
      accessSync(join(folder, name), constants.X_OK)
      return true
    } catch {
      return false
    }
  })
}
