import { FileServiceError } from '@main/services/files/fileErrors'
import { guardLog } from './guardLog'

/** What printer mode does not allow. The action names the refused request in the log. */
export function forbid(action: string): never {
  guardLog.warn('打印员模式拒绝了文件写出', { action })
  throw new FileServiceError('NO_PERMISSION')
}

/** What belongs to another identity. */
export function forbidCloud(action: string): never {
  guardLog.warn('当前身份不能读写这份云端资料', { action })
  throw new FileServiceError('CLOUD_CONTENT_FORBIDDEN')
}
