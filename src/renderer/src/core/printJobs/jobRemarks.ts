import { scene } from '@/config/scene'
import type { Pagination } from '../rendering/pagination'
import type { LabelSource } from './labelSource'

type UnreadableText = (rowCount: number, firstRow: number) => string

/** What a success would hide: rows whose labels somebody will miss. */
export function jobRemarks(
  { rows, rowNumbers }: Pick<LabelSource, 'rows' | 'rowNumbers'>,
  { abnormalRowIds }: Pick<Pagination, 'abnormalRowIds'>,
  unreadableQuantities: UnreadableText = scene.preview.printProgress.unreadableQuantities,
): string[] {
  const unreadable = new Set(abnormalRowIds)
  const numbers = rowNumbers.filter((_, index) => unreadable.has(rows[index]?.id ?? ''))
  const [first] = numbers
  return first === undefined ? [] : [unreadableQuantities(numbers.length, first)]
}
