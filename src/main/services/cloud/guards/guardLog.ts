import type { LogService } from '@main/services/log/logService'

type GuardLog = Pick<LogService, 'warn' | 'error'>

let target: GuardLog | null = null

/** The guards are called from everywhere, without a log at hand. */
export const guardLog: GuardLog = {
  warn: (message, detail) => target?.warn(message, detail),
  error: (message, detail) => target?.error(message, detail),
}

/** Refusals are written there from then on. */
export function setGuardLog(log: GuardLog | null): void {
  target = log
}
