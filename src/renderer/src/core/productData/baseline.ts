import { PRODUCT_COLUMNS, type ProductRow } from './productColumns'

/** A product as the sheet took it. The names are short: a file holds thousands of these. */
export interface ProductBaselineEntry {
  /** The source's update time; empty once the user knows that the product is gone from there. */
  readonly u: string
  /** The hashes of its cells, one after the other. */
  readonly h: string
  /** Those of rows that were added below and took it later, where they differ. */
  readonly l?: readonly string[]
}

/** By SKU, which is foreign text: read it with `baselineEntry`, build it from entries. */
export type ProductBaseline = Readonly<Record<string, ProductBaselineEntry>>

const HASH_DIGITS = 8
export const ROW_HASH_LENGTH = HASH_DIGITS * PRODUCT_COLUMNS.length

const FNV_OFFSET_BASIS = 0x811c9dc5
const FNV_PRIME = 0x01000193

/** FNV-1a over UTF-16 code units, not over bytes. Stored files depend on it. */
export function hashCell(text: string): string {
  let hash = FNV_OFFSET_BASIS
  for (let i = 0; i < text.length; i++) hash = Math.imul(hash ^ text.charCodeAt(i), FNV_PRIME)
  return (hash >>> 0).toString(16).padStart(HASH_DIGITS, '0')
}

function hashFields(fields: ProductRow['fields']): string {
  return PRODUCT_COLUMNS.map(({ key }) => hashCell(fields[key])).join('')
}

export function baselineOf({ updatedAt, fields }: ProductRow): ProductBaselineEntry {
  return { u: updatedAt, h: hashFields(fields) }
}

export function baselineEntry(baseline: ProductBaseline, sku: string): ProductBaselineEntry | null {
  return Object.hasOwn(baseline, sku) ? (baseline[sku] ?? null) : null
}

export function isKnownAsGone({ u }: ProductBaselineEntry): boolean {
  return u === ''
}

/** One row took it like this, and another, which was added later, like that. */
export function withLaterRow(
  taken: ProductBaselineEntry,
  { u, h, l = [] }: ProductBaselineEntry,
): ProductBaselineEntry {
  const later = new Set([...(taken.l ?? []), h, ...l])
  later.delete(taken.h)
  return { u, h: taken.h, ...(later.size > 0 && { l: [...later] }) }
}

/** What its rows took in this column, the first of them first. */
export function cellHashesOf({ h, l = [] }: ProductBaselineEntry, position: number): string[] {
  return [h, ...l].map((hashes) => cellHashAt(hashes, position))
}

/** Of a whole row's hashes. */
export function cellHashAt(rowHashes: string, position: number): string {
  return rowHashes.slice(position * HASH_DIGITS, (position + 1) * HASH_DIGITS)
}
