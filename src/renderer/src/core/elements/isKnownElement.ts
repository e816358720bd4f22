import { ELEMENT_NAMES } from '../document/records'

/** Files of newer versions hold other kinds: they are kept, but neither shown nor edited. */
export function isKnownElement({ type }: { readonly type: string }): boolean {
  return Object.hasOwn(ELEMENT_NAMES, type)
}
