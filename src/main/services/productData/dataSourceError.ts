/*
 * Gives each failure of the product data a code and a message for the user. Code that fails throws
 * a DataSourceError, and failureOf turns whatever was caught into a plain record of code and
 * message.
 */
import type { DataSourceErrorCode, DataSourceFailure } from '@bridge/dataSourceRecords'

/**
 * The Record type makes a new code fail to compile until it has a message.
 */
export const dataSourceMessages: Record<DataSourceErrorCode, string> = {
  NOT_CONFIGURED: '这个版本没有开通产品资料同步。',
  NOT_LOGGED_IN: '还没有登录产品资料系统，或登录已过期。请点「登录」，用公司统一账号重新登录。',
  NOT_OFFICE_NETWORK:
    '产品资料系统没有放行这台电脑。资料只能在公司内网同步，请确认连的是公司网络；已同步过的资料仍可使用，不影响打印。',
  FORBIDDEN: '没有读取产品资料的权限。请联系管理员开通。',
  OFFLINE: '连不上产品资料系统。请检查网络；已同步过的资料仍可使用，不影响打印。',
  RATE_LIMITED: '同步太频繁，产品资料系统暂时拒绝了请求。请过一分钟再试。',
  SERVER_ERROR: '产品资料系统暂时出了问题。请稍后再试；已同步过的资料仍可使用。',
  BAD_RESPONSE: '产品资料系统返回的数据格式不对，没有更新。请联系管理员检查产品资料系统。',
  LOGIN_CANCELLED: '登录已取消。',
  LOGIN_TIMEOUT: '等了 3 分钟还没完成登录。请重新点「登录」，并在打开的浏览器页面里完成登录。',
  STORAGE_FAILED: '资料已下载，但没能保存到本机（可能是磁盘已满或没有权限）。请清理磁盘后再试。',
  CANCELLED: '已取消同步。',
}

export class DataSourceError extends Error {
  override readonly name = 'DataSourceError'

  constructor(
    readonly code: DataSourceErrorCode,
    detail?: string,
  ) {
    // With a detail, the text ends in full-width brackets, such as （状态码 404）.
    super(dataSourceMessages[code] + (detail ? `（${detail}）` : ''))
  }

  /** Without the detail, which is not for the user. */
  toFailure(): DataSourceFailure {
    return { code: this.code, message: dataSourceMessages[this.code] }
  }
}

/**
 * An error of another kind is reported as SERVER_ERROR, and its own text is dropped.
 */
export function failureOf(error: unknown): DataSourceFailure {
  const known = error instanceof DataSourceError ? error : new DataSourceError('SERVER_ERROR')
  return known.toFailure()
}
