import { isRecord } from '@/core/document/jsonRecord'

/** What a failure says of itself. A page's failures arrive as plain records. */
export function errorMessage(error: unknown): string {
  if (isRecord(error) && typeof error.message === 'string') return error.message
  return String(error)
}
