import { logDetail } from '@/core/logDetail'
import type { LogLevel } from '@bridge/records'

/** Work goes on when the log cannot be written. */
export function writeLog(level: LogLevel, message: string, detail?: unknown): void {
  api.log.write(level, message, logDetail(detail)).catch(() => {})
}

/** For steps that must not keep the later ones from being done. */
export function logIfFails(logMessage: string, step: () => void): void {
  try {
    step()
  } catch (error) {
    writeLog('error', logMessage, error)
  }
}
