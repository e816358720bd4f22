/*
 * Makes the products for the tests of product data, and a tag project to show them in. Each
 * product follows from its index alone, so a test can work out its SKU, size and supplier. The
 * server sends these products, and `rowOf` puts them through the program's own conversion, which
 * gives the rows that tests expect or place in a sheet.
 */
import { indexToColumnKey } from '@/core/document/columnKeys'
import type { Project } from '@/core/document/records'
import { PRODUCT_COLUMNS, type ProductRow } from '@/core/productData/productColumns'
import { newElement } from '@/core/templates/newElement'
import { orderProject } from '@/testing/orderProject'
import { toRow } from '@main/services/productData/api/wireShapes'
import type { Product } from './productServer'

const NAMES = ['羽绒服', '针织开衫', '直筒长裤', '真丝衬衫', '羊毛大衣']
const SIZES = ['S', 'M', 'L', 'XL']
export const SUPPLIERS = ['杭州锦绣', '宁波华纺']

/** The columns of a sheet that was loaded from product data. */
export const LABELS = PRODUCT_COLUMNS.map(({ label }) => label)
export const [SKU, PRICE, QUANTITY] = [5, 8, 9]

/** Four sizes to a style number, from 1070000 on; the suppliers take turns by style. */
export function garment(index: number): Product {
  // Index 5 gives style 1: SKU 1070001-1, size M, and the second name and supplier.
  const style = Math.floor(index / SIZES.length)
  const style_no = String(1_070_000 + style)
  return {
    sku: `${style_no}-${index % SIZES.length}`,
    style_no,
    product_name: NAMES[style % NAMES.length],
    color: '藏青色',
    color_short: '藏青',
    size: SIZES[index % SIZES.length],
    composition: '面料：100%棉',
    standard: 'GB/T 22849-2014',
    retail_price: '199',
    retail_price_value: 199,
    print_qty: '1',
    safety_category: 'GB 18401 B类',
    origin: '浙江省杭州市',
    company: '诺伦服饰有限公司',
    supplier: SUPPLIERS[style % SUPPLIERS.length],
  }
}

export function garments(count: number): Product[] {
  return Array.from({ length: count }, (_, index) => garment(index))
}

export function rowOf(product: Product): ProductRow {
  // The date is only a default, as one in the product itself comes later and wins.
  return toRow({ updated_at: '2026-01-01', ...product }).row
}

/** A project with these products under the thirteen labels, whose tag shows price and SKU. */
export function tagProject(products: readonly Product[]): Project {
  // The cells take the order of the object's fields, which must be that of the column labels.
  const cells = products.map((product) => Object.values(rowOf(product).fields))
  const project = orderProject(cells)
  const columns = LABELS.map((name, index) => ({
    key: indexToColumnKey(index),
    name,
    width: 100,
    isBlank: false,
  }))
  // Binds an element by key and by label, so both come from the same index.
  const bound = (index: number, height: number) => ({
    columnBinding: { columnKey: indexToColumnKey(index), columnName: LABELS[index] ?? '' },
    width: 44,
    height,
  })
  const price = newElement('field', { x: 3, y: 2 }, bound(PRICE, 6), [])
  const elements = [price, newElement('barcode', { x: 3, y: 9 }, bound(SKU, 18), [price])]
  // J and F are the columns of QUANTITY and SKU written as letters; if a column moves, these have
  // to move too.
  return {
    ...project,
    templates: project.templates.map((template) => ({ ...template, elements })),
    sheet: { ...project.sheet, columns },
    printConfig: { ...project.printConfig, qtyColumnKey: 'J', barcodeColumnKey: 'F' },
  }
}
