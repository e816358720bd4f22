import { logDetail } from '@/core/logDetail'
import type { LogLevel } from '@bridge/records'

/** Work goes on when the log cannot be written. */
export function writeLog(level: LogLevel, message: string, detail?: unknown): void {
  api.log.write(level, message, logDetail(detail)).catch(() => {})
}
