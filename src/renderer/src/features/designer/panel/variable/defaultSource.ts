import type {
  ElementSource,
  SheetColumn,
  VariableSource,
  VariableSourceMode,
} from '@/core/document/records'
import { bindingTo } from '../source/columnChoice'

/** A fresh variable: of the former source only its prefix, suffix and empty behaviour go on. */
export function defaultSource(
  mode: VariableSourceMode,
  { prefix, suffix, emptyBehavior }: ElementSource,
  columns: readonly SheetColumn[],
): VariableSource {
  // Files carry the two column fields in every variable, also in those that read no column.
  const unbound = { prefix, suffix, emptyBehavior, ...bindingTo(undefined) }
  const bound = { ...unbound, ...bindingTo(columns[0]) }
  switch (mode) {
    case 'serial':
      return { ...unbound, mode, start: 1, step: 1, padLength: 4, increment: 'piece' }
    case 'date':
      return { ...unbound, mode, format: 'YYYY-MM-DD', offsetDays: 0 }
    case 'batch':
      return { ...unbound, mode, value: '' }
    case 'concat':
      return { ...unbound, mode, parts: [{ kind: 'text', value: '' }] }
    case 'lookup':
      return { ...bound, mode, mapping: {}, fallback: 'original' }
    case 'price':
      return { ...bound, mode, decimals: 2, thousandsSeparator: false }
  }
}
