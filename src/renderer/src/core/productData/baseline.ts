import { PRODUCT_COLUMNS, type ProductRow } from './productColumns'

/** A product as the sheet took it. The names are short: a file holds thousands of these. */
export interface ProductBaselineEntry {
  /** The source's update time. */
  readonly u: string
  /** The hashes of its cells, one after the other. */
  readonly h: string
  /** The source has deleted it, and its rows have lost their ticks: a later one is its user's. */
  readonly gone?: boolean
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

export function cellHashAt({ h }: ProductBaselineEntry, position: number): string {
  return h.slice(position * HASH_DIGITS, (position + 1) * HASH_DIGITS)
}

/** As dates where both read as dates: a source may write the same moment in several ways. */
export function isLater(time: string, than: string): boolean {
  const lead = Date.parse(time) - Date.parse(than)
  return Number.isNaN(lead) ? time > than : lead > 0
}
