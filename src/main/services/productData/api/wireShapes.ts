/*
 * Checks what the server sent and turns it into the program's own rows, pages and versions. Parsed
 * JSON comes in as unknown; a zod shape either accepts the whole of it or the reader throws
 * BAD_RESPONSE. Numbers that may arrive as numbers or texts leave as texts, and missing values
 * become null, an empty string or an absent key, depending on the field.
 */
import { z } from 'zod'
import { perProductColumn, type ProductRow } from '@/core/productData/productColumns'
import { DataSourceError } from '../dataSourceError'

export interface ProductRowChange {
  readonly deleted: boolean
  readonly row: ProductRow
}

export interface ProductRowsPage {
  readonly rows: readonly ProductRowChange[]
  /** Null on the last page. */
  readonly nextCursor: string | null
  readonly dataVersion: string
  readonly total: number | null
}

export interface ProductDataVersion {
  readonly dataVersion: string
  readonly latestUpdatedAt: string | null
  readonly supplierAvailable?: true
}

/**
 * The key may be missing, but null is refused.
 */
const optionalText = z.string().optional()
const textOrNumber = z.union([z.string(), z.number()])

const rowShape = z.object({
  sku: z.string().min(1),
  updated_at: z.string().min(1),
  deleted: z.boolean().optional(),
  retail_price_value: textOrNumber.nullish(),
  supplier: optionalText,
  style_no: optionalText,
  product_name: optionalText,
  color: optionalText,
  color_short: optionalText,
  size: optionalText,
  composition: optionalText,
  standard: optionalText,
  retail_price: optionalText,
  print_qty: optionalText,
  safety_category: optionalText,
  origin: optionalText,
  company: optionalText,
})

/**
 * next_cursor may be null but not missing, so a page that leaves it out is refused instead of
 * passing for the last one.
 */
const pageShape = z.object({
  rows: z.array(rowShape),
  next_cursor: z.string().nullable(),
  data_version: textOrNumber,
  total: z.int().min(0).nullish(),
})

const versionShape = z.object({
  data_version: textOrNumber,
  latest_updated_at: z.string().nullish(),
  supplier_available: z.boolean().optional(),
})

export type WireRow = z.infer<typeof rowShape>

/** One bad row refuses the page: without it, the cursor would pass that product for good. */
export function readRowsPage(body: unknown): ProductRowsPage {
  // On a mismatch safeParse does not throw; it leaves data undefined.
  const { data } = pageShape.safeParse(body)
  if (!data) throw new DataSourceError('BAD_RESPONSE', '资料行的格式不对')
  return {
    rows: data.rows.map(toRow),
    nextCursor: data.next_cursor,
    dataVersion: String(data.data_version),
    total: data.total ?? null,
  }
}

export function readDataVersion(body: unknown): ProductDataVersion {
  const { data } = versionShape.safeParse(body)
  if (!data) throw new DataSourceError('BAD_RESPONSE', '版本信息的格式不对')
  // False and a missing flag look alike in the result: the key supplierAvailable is there only
  // when it is true.
  return {
    dataVersion: String(data.data_version),
    latestUpdatedAt: data.latest_updated_at ?? null,
    ...(data.supplier_available && { supplierAvailable: true }),
  }
}

/**
 * A column that was not sent becomes an empty string, but a supplier that was not sent leaves no
 * key, so it stays distinct from an empty supplier. A price of 9.5 becomes '9.5' and 0 becomes
 * '0'; only null or a missing price gives null.
 */
export function toRow(sent: WireRow): ProductRowChange {
  return {
    deleted: sent.deleted === true,
    row: {
      sku: sent.sku,
      updatedAt: sent.updated_at,
      fields: perProductColumn(({ wire }) => sent[wire] ?? ''),
      retailPriceValue: sent.retail_price_value?.toString() ?? null,
      ...(sent.supplier !== undefined && { supplier: sent.supplier }),
    },
  }
}
