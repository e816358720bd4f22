const FALLBACK_HINT = '可以先到「工具 → 打印机与首选项」里把打印方式换成「兼容模式」继续打。'

/** Everything technical stands in parentheses and holds a Latin letter. */
const TECHNICAL_PART = /（(?=[^（）]*[A-Za-z])[^（）]*）/
const TRAILING_MARKS = /[。；，,.;\s]+$/
const CHINESE = /[\u4E00-\u9FFF]/

export function userFacingFailure(message: string, hint: string = FALLBACK_HINT): string {
  const detail = userFacingFailureDetail(message)
  return `打印没有完成${detail ? `：${detail}` : ''}。${hint}`
}

/** The part of an error text that means something to the user, if any. */
export function userFacingFailureDetail(message: string): string | null {
  const end = TECHNICAL_PART.exec(message)?.index ?? message.length
  const detail = message.slice(0, end).replace(TRAILING_MARKS, '').trim()
  return CHINESE.test(detail) ? detail : null
}
