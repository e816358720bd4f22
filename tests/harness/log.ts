import { createLogService } from '@main/services/log/logService'
import type { RunningProgram } from './startProgram'

/** The errors in the log of this data folder, from every start. */
export function loggedErrors({ dataFolder }: RunningProgram): string[] {
  return createLogService({ folder: () => dataFolder })
    .readRecent(Number.MAX_SAFE_INTEGER)
    .filter(({ level }) => level === 'error')
    .map(({ message, detail = '' }) => `${message} ${detail}`)
}
