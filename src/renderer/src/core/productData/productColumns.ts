/**
 * In the order of a row's fields, of a loaded sheet's columns and of a baseline's hashes. Saved
 * projects hold keys and hashes, the product system sends the wire names: nothing here is renamed,
 * moved or taken out, and a new column makes every saved baseline unreadable.
 */
export const PRODUCT_COLUMNS = [
  { key: 'styleNo', wire: 'style_no', label: '款号' },
  { key: 'productName', wire: 'product_name', label: '品名' },
  { key: 'color', wire: 'color', label: '颜色' },
  { key: 'colorShort', wire: 'color_short', label: '颜色简称' },
  { key: 'size', wire: 'size', label: '尺码' },
  { key: 'sku', wire: 'sku', label: 'SKU号' },
  { key: 'composition', wire: 'composition', label: '成分' },
  { key: 'standard', wire: 'standard', label: '执行标准' },
  { key: 'retailPrice', wire: 'retail_price', label: '零售价' },
  { key: 'printQty', wire: 'print_qty', label: '打印数量' },
  { key: 'safetyCategory', wire: 'safety_category', label: '安全技术类别' },
  { key: 'origin', wire: 'origin', label: '地址' },
  { key: 'company', wire: 'company', label: '公司' },
] as const

type ProductColumn = (typeof PRODUCT_COLUMNS)[number]
export type ProductColumnKey = ProductColumn['key']
export type PerProductColumn<Value> = Readonly<Record<ProductColumnKey, Value>>

/** The user's own: only a new row takes it from the source. */
export const QTY_COLUMN = 'printQty'

export interface ProductRow {
  readonly sku: string
  /** As the source sent it; it need not read as a date. */
  readonly updatedAt: string
  readonly fields: PerProductColumn<string>
  readonly retailPriceValue: string | null
  /** Absent when the source sent none; the empty text is a supplier like any other. */
  readonly supplier?: string
}

export function perProductColumn<Value>(
  valueOf: (column: ProductColumn, position: number) => Value,
): PerProductColumn<Value> {
  const values: Partial<Record<ProductColumnKey, Value>> = {}
  PRODUCT_COLUMNS.forEach((column, position) => (values[column.key] = valueOf(column, position)))
  return values as PerProductColumn<Value>
}

/** Null unless every column has a value. */
export function forAllProductColumns<Value>(
  valueOf: (column: ProductColumn) => Value | undefined,
): PerProductColumn<Value> | null {
  const values = perProductColumn(valueOf)
  return Object.values(values).includes(undefined) ? null : (values as PerProductColumn<Value>)
}
