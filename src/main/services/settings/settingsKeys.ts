import { SETTINGS_ROOTS } from '@/config/settingsRoots'

const MAX_KEY_LENGTH = 200

/** Names through which a page could reach the prototypes of this process. */
const DANGEROUS_SEGMENTS: readonly string[] = ['__proto__', 'prototype', 'constructor']

export function isAllowedKey(key: unknown): key is string {
  if (typeof key !== 'string' || key.length > MAX_KEY_LENGTH) return false
  const segments = key.split('.')
  return (
    SETTINGS_ROOTS.includes(segments[0] ?? '') &&
    segments.every((segment) => segment !== '' && !DANGEROUS_SEGMENTS.includes(segment))
  )
}
