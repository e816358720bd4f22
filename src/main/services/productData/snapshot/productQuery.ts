/*
 * Reduces an unknown value to a well-formed query and answers queries from rows that are already
 * sorted. The filters given must all match, and the page is cut from the matches, so the total
 * counts those beyond the page too.
 */
import { clamp } from '@/core/clamp'
import { isRecord } from '@/core/document/jsonRecord'
import type { ProductRow } from '@/core/productData/productColumns'
import type { ProductQuery, ProductQueryResult } from '@bridge/dataSourceRecords'

const DEFAULT_LIMIT = 200
const MAX_LIMIT = 2000
const MAX_TEXT = 200
const MAX_SKUS = 5000

type RowTest = (row: ProductRow) => boolean

/** What is not as it should be counts as not given. */
export function sanitizeProductQuery(raw: unknown): ProductQuery {
  if (!isRecord(raw)) return {}
  const { styleNo, skus, search, offset, limit, recent } = raw
  // Each field is judged alone, and a bad one leaves no key behind. Fractions are rounded down, so
  // 2.7 becomes 2; the ranges are enforced in runQuery.
  return {
    ...(isShortText(styleNo) && { styleNo }),
    ...(Array.isArray(skus) && skus.length <= MAX_SKUS && skus.every(isShortText) && { skus }),
    ...(isShortText(search) && { search }),
    ...(isFiniteNumber(offset) && { offset: Math.floor(offset) }),
    ...(isFiniteNumber(limit) && { limit: Math.floor(limit) }),
    ...(recent === true && { recent }),
  }
}

export function runQuery(
  ordered: readonly ProductRow[],
  recentSkus: ReadonlySet<string>,
  query: ProductQuery,
): ProductQueryResult {
  const tests = testsOf(query, recentSkus)
  // The pages read all rows window by window: a pass over all for each would be quadratic.
  const matches =
    tests.length === 0 ? ordered : ordered.filter((row) => tests.every((passes) => passes(row)))
  // With 450 matches and an offset of 400, the default limit gives the last 50 rows and a total of
  // 450.
  const offset = Math.max(0, query.offset ?? 0)
  const limit = clamp(query.limit ?? DEFAULT_LIMIT, 1, MAX_LIMIT)
  return { rows: matches.slice(offset, offset + limit), total: matches.length }
}

function testsOf(query: ProductQuery, recentSkus: ReadonlySet<string>): RowTest[] {
  const tests: RowTest[] = []
  // An empty list still makes a set and so matches no row, unlike a missing list, which filters
  // nothing.
  const skus = query.skus && new Set(query.skus)
  const search = query.search?.trim().toLowerCase()
  if (query.recent) tests.push(({ sku }) => recentSkus.has(sku))
  if (query.styleNo !== undefined) tests.push(({ fields }) => fields.styleNo === query.styleNo)
  if (skus) tests.push(({ sku }) => skus.has(sku))
  // A search of nothing but spaces is empty after trimming and adds no test.
  if (search) {
    tests.push(({ sku, fields: { styleNo, productName, color } }) =>
      [styleNo, productName, color, sku].some((text) => text.toLowerCase().includes(search)),
    )
  }
  return tests
}

function isShortText(value: unknown): value is string {
  return typeof value === 'string' && value.length <= MAX_TEXT
}

function isFiniteNumber(value: unknown): value is number {
  return Number.isFinite(value)
}
