import { SUPPORTED_TYPES } from './normalizeElement'

/** Files of newer versions hold other kinds: they are kept, but neither shown nor edited. */
export function isKnownElement({ type }: { readonly type: string }): boolean {
  return SUPPORTED_TYPES.some((supported) => supported === type)
}
