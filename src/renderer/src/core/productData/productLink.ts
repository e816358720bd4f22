/*
 * Builds the record that ties a sheet to the product data it was loaded from, and reads it back
 * from a saved project. A fresh link takes its baseline from the loaded rows; a stored one is
 * checked field by field, because its shape is unknown. Damage to the version, load time or column
 * keys costs the whole link, while other damaged parts are dropped or fall back to null or an
 * empty list.
 */
import { isRecord } from '../document/jsonRecord'
import { baselineOf, ROW_HASH_LENGTH, type ProductBaseline } from './baseline'
import type { ProductImportScope } from './importScopes'
import { forAllProductColumns, type PerProductColumn, type ProductRow } from './productColumns'

export const PRODUCT_LINK_KEY = 'productData'

/** The key of the sheet column that holds each product column. */
export type ProductColumnKeys = PerProductColumn<string>

/** Where the rows of a sheet came from. Replaced as a whole, never changed. */
export interface ProductLink {
  readonly version: 1
  /** Null: every style number. */
  readonly scopeStyleNos: readonly string[] | null
  readonly dataVersion: string | null
  readonly loadedAt: string
  /** The data version whose banner the user dismissed. */
  readonly ignoredVersion: string | null
  /**
   * Keys, not positions, so the link still finds its columns after they are moved.
   */
  readonly columnKeys: ProductColumnKeys
  /**
   * By SKU, the product as the sheet took it: the reference that tells a change in the source from
   * one by the user.
   */
  readonly baseline: ProductBaseline
  /** Printed, and changed by product data afterwards. */
  readonly reprintSkus: readonly string[]
  /**
   * Absent in a fresh link, where `scopeStyleNos` alone sets the scope; read it through
   * `productImportScopes`.
   */
  readonly importScopes?: readonly ProductImportScope[]
}

/**
 * Where two rows share a SKU, the later one gives the baseline entry.
 */
export function createProductLink(
  rows: readonly ProductRow[],
  scopeStyleNos: readonly string[] | null,
  dataVersion: string | null,
  columnKeys: ProductColumnKeys,
  now: string,
): ProductLink {
  return {
    version: 1,
    scopeStyleNos,
    dataVersion,
    loadedAt: now,
    ignoredVersion: null,
    columnKeys,
    baseline: Object.fromEntries(rows.map((row) => [row.sku, baselineOf(row)])),
    reprintSkus: [],
  }
}

export function parseProductLink(value: unknown): ProductLink | null {
  if (!isRecord(value) || value.version !== 1 || typeof value.loadedAt !== 'string') return null
  const columnKeys = parseColumnKeys(value.columnKeys)
  if (!columnKeys) return null
  // When no sound scope remains, the field is left out below. An empty list would match no product
  // at all, whereas absence falls back to `scopeStyleNos`.
  const importScopes = Array.isArray(value.importScopes) ? value.importScopes.flatMap(scopeOf) : []
  return {
    version: 1,
    scopeStyleNos: textsOf(value.scopeStyleNos),
    dataVersion: textOf(value.dataVersion),
    loadedAt: value.loadedAt,
    ignoredVersion: textOf(value.ignoredVersion),
    columnKeys,
    baseline: parseBaseline(value.baseline),
    reprintSkus: textsOf(value.reprintSkus) ?? [],
    ...(importScopes.length > 0 && { importScopes }),
  }
}

export function productImportScopes(link: ProductLink): readonly ProductImportScope[] {
  return link.importScopes ?? [{ styleNos: link.scopeStyleNos, suppliers: [] }]
}

/**
 * An empty key counts as missing, and one missing key makes the result null.
 */
function parseColumnKeys(value: unknown): ProductColumnKeys | null {
  return isRecord(value) ? forAllProductColumns(({ key }) => textOf(value[key]) || undefined) : null
}

function parseBaseline(value: unknown): ProductBaseline {
  const entries = Object.entries(isRecord(value) ? value : {}).flatMap(([sku, entry]) => {
    if (!isRecord(entry)) return []
    const { u, h, gone } = entry
    // A row hash joins one hash per product column and is read by position, so one of another
    // length cannot be used.
    const isSound = typeof u === 'string' && typeof h === 'string' && h.length === ROW_HASH_LENGTH
    return isSound ? [[sku, { u, h, ...(gone === true && { gone }) }] as const] : []
  })
  return Object.fromEntries(entries)
}

function scopeOf(value: unknown): ProductImportScope[] {
  if (!isRecord(value)) return []
  const [styleNos, suppliers] = [textsOf(value.styleNos), textsOf(value.suppliers)]
  // `textsOf` gives null for a missing list too, so null has to be stored explicitly: otherwise a
  // damaged scope would widen to every style number.
  return suppliers && (styleNos || value.styleNos === null) ? [{ styleNos, suppliers }] : []
}

function textOf(value: unknown): string | null {
  return typeof value === 'string' ? value : null
}

/**
 * Items that are no text are left out; null if the value is no list.
 */
function textsOf(value: unknown): string[] | null {
  return Array.isArray(value) ? value.filter((item) => typeof item === 'string') : null
}
