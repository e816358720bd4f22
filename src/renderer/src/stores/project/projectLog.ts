import type { Project } from '@/core/document/records'
import { writeLog } from '../pageLog'

export function logFailure(action: string, error: unknown): void {
  writeLog('error', `工程操作失败：${action}`, error)
}

export function logFileEvent(message: string, path: string | null, project?: Project): void {
  const size = project && { templates: project.templates.length, rows: project.sheet.rows.length }
  writeLog('info', message, { path, ...size })
}
