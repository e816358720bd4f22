import { execFile } from 'node:child_process'
import { accessSync, constants } from 'node:fs'
import { delimiter, join } from 'node:path'

export interface CommandResult {
  /** Null when the command did not run to its end. */
  code: number | null
  output: string
  /** What it, or the system in its place, has complained of. */
  complaint: string
}

interface CommandOptions {
  env?: Record<string, string>
  /** Ends the command. */
  signal?: AbortSignal
  started?: (pid: number) => void
}

/** Runs one of the system's own commands. How it ended is the caller's to judge. */
export function runCommand(
  command: string,
  args: readonly string[],
  { env, signal, started }: CommandOptions = {},
): Promise<CommandResult> {
  return new Promise<CommandResult>((resolve) => {
    const options = { env: { ...process.env, ...env }, signal, windowsHide: true }
    const { pid } = execFile(command, args, options, (error, output, complaint) => {
      if (!error) resolve({ code: 0, output, complaint })
      else if (typeof error.code === 'number') resolve({ code: error.code, output, complaint })
      else resolve({ code: null, output, complaint: complaint || `${error.code ?? error.signal}` })
    })
    if (pid !== undefined) started?.(pid)
  }).catch((error) => ({ code: null, output: '', complaint: String(error) }))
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
