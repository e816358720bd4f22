/** Errors that crossed a process border arrive as plain records with a message. */
export function errorLogDetail(thrown: unknown): string {
  if (thrown instanceof Error) return thrown.stack || thrown.message
  if (hasMessage(thrown)) return thrown.message
  return String(thrown)
}

function hasMessage(thrown: unknown): thrown is { message: string } {
  return (
    typeof thrown === 'object' &&
    thrown !== null &&
    'message' in thrown &&
    typeof thrown.message === 'string'
  )
}
