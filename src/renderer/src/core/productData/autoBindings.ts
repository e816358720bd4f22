import { isRecord } from '../document/jsonRecord'

export const PRODUCT_AUTO_SETTINGS = 'preferences.productAutoBindings'

/** A project file that follows the product data, open or not. */
export interface ProductAutoBinding {
  readonly path: string
  /** Null: all products. */
  readonly supplier: string | null
}

/** Only the product with online product data has such files. */
export function isBindablePath(path: string): boolean {
  return path.toLowerCase().endsWith('.nrlp')
}

/** A path that comes twice keeps its first place and its last supplier. */
export function productAutoBindings(stored: unknown): ProductAutoBinding[] {
  const bindings = new Map<string, ProductAutoBinding>()
  for (const { path, supplier } of Array.isArray(stored) ? stored.filter(isRecord) : []) {
    if (typeof path !== 'string' || !isBindablePath(path)) continue
    if (supplier === null || typeof supplier === 'string') bindings.set(path, { path, supplier })
  }
  return [...bindings.values()]
}
