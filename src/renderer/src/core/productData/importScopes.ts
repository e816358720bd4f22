import type { ProductRow } from './productColumns'

export interface ProductImportScope {
  /** Null: every style number. */
  readonly styleNos: readonly string[] | null
  /** Empty: every supplier. */
  readonly suppliers: readonly string[]
}

/** The rows that match at least one scope. */
export function filterProductRows(
  rows: readonly ProductRow[],
  scopes: readonly ProductImportScope[],
): ProductRow[] {
  return rows.filter(scopeTestOf(scopes))
}

export function scopeTestOf(scopes: readonly ProductImportScope[]): (row: ProductRow) => boolean {
  const tests = scopes.map(testOf)
  return (row) => tests.some((matches) => matches(row))
}

/** Style numbers as people type and paste them, each once. */
export function parseStyleList(text: string): string[] {
  return [...new Set(text.split(/[\s,，、;；]+/).filter(Boolean))]
}

export function suppliersOf(rows: readonly ProductRow[]): string[] {
  const names = new Set(rows.map(({ supplier }) => supplier))
  return [...names].filter((name) => name !== undefined)
}

function testOf(scope: ProductImportScope): (row: ProductRow) => boolean {
  const styleNos = scope.styleNos && new Set(scope.styleNos)
  const suppliers = new Set<string | undefined>(scope.suppliers)
  return ({ fields, supplier }) =>
    (styleNos?.has(fields.styleNo) ?? true) && (suppliers.size === 0 || suppliers.has(supplier))
}
