import type { ColumnRef, SheetColumn } from '@/core/document/records'

/** No column: unbound. */
export function bindingTo(column: SheetColumn | undefined): ColumnRef {
  return { columnKey: column?.key ?? '', columnName: column?.name ?? '' }
}
