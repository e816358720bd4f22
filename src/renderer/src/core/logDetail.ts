/** As the log keeps it. Of an error that is its stack, in a record too: JSON has nothing of it. */
export function logDetail(detail: unknown): string | undefined {
  if (typeof detail === 'string') return detail
  if (detail instanceof Error) return detail.stack || detail.message
  try {
    return JSON.stringify(detail, (_, value) => (value instanceof Error ? logDetail(value) : value))
  } catch {
    return '[detail 序列化失败]'
  }
}
