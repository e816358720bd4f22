import { computed } from 'vue'
import type { VisibleRange } from '@/core/sheet/gridGeometry'

interface RowSlot {
  readonly slot: number
  readonly rowIndex: number
}

/**
 * The scrolled rows, each with the slot whose elements show it. A row that leaves hands its slot to
 * one that comes: changing texts is much quicker than making elements. In the order of the slots,
 * so that no element ever moves; each row is placed by itself.
 */
export function useRowSlots(visibleRange: () => VisibleRange) {
  /** Only grows: another count would deal all slots anew. One more row shows between two rows. */
  const slotCount = computed<number>((known = 0) => {
    const { startRowIndex, endRowIndex } = visibleRange()
    return Math.max(known, endRowIndex - startRowIndex + 2)
  })

  return computed<RowSlot[]>(() => {
    const { startRowIndex, endRowIndex } = visibleRange()
    const length = endRowIndex - startRowIndex + 1
    return Array.from({ length }, (_, offset) => {
      const rowIndex = startRowIndex + offset
      return { slot: rowIndex % slotCount.value, rowIndex }
    }).toSorted((a, b) => a.slot - b.slot)
  })
}
