import type { Project } from '@/core/document/records'
import { errorLogDetail } from '@/utils/errorMessages'
import type { LogLevel } from '../../../../bridge/records'

/** Work on a project goes on when the log cannot be written. */
export function writeLog(level: LogLevel, message: string, detail?: unknown): void {
  api.log.write(level, message, detail).catch(() => {})
}

export function logFailure(action: string, error: unknown): void {
  writeLog('error', `工程操作失败：${action}`, errorLogDetail(error))
}

export function logFileEvent(message: string, path: string | null, project?: Project): void {
  const size = project && { templates: project.templates.length, rows: project.sheet.rows.length }
  writeLog('info', message, JSON.stringify({ path, ...size }))
}
