import { computed } from 'vue'
import { getColumnOffset, type VisibleRange } from '@/core/sheet/gridGeometry'
import { renderColumn, type CellSource } from './renderCells'
import { useRowSlots } from './useRowSlots'

export interface ScrollOffsets {
  readonly scrollTop: number
  readonly scrollLeft: number
}

interface RegionSource extends CellSource {
  readonly visibleRange: VisibleRange
  readonly scrollOffsets: ScrollOffsets
}

/**
 * The body in up to four parts: the cells that scroll, the frozen columns, the frozen names row and
 * the corner of both. Later ones lie above earlier ones.
 */
export function useGridRegions(source: RegionSource) {
  const scrolledRows = useRowSlots(() => source.visibleRange)
  const frozenRows = computed(() =>
    source.rowLayout.frozenRowCount > 0 ? [{ slot: 0, rowIndex: 0 }] : [],
  )
  // By numbers of their own: scrolling down must not make new columns, which draw every row again.
  const firstColumn = computed(() => source.visibleRange.startColIndex)
  const lastColumn = computed(() => source.visibleRange.endColIndex)
  const scrolledColumns = computed(() => columnsFrom(firstColumn.value, lastColumn.value))
  const frozenColumns = computed(() => columnsFrom(0, source.columnLayout.frozenColCount - 1))

  function columnsFrom(first: number, last: number) {
    return indexesFrom(first, last).map((colIndex) => renderColumn(source, colIndex))
  }

  function region(name: string, isRowFrozen: boolean, isColumnFrozen: boolean) {
    const rows = isRowFrozen ? frozenRows : scrolledRows
    const columns = isColumnFrozen ? frozenColumns : scrolledColumns

    return computed(() => {
      const { rowLayout, columnLayout, scrollOffsets } = source
      const [first] = columns.value
      const last = columns.value.at(-1)
      if (rows.value.length === 0 || !first || !last) return null
      const left = getColumnOffset(columnLayout, first.colIndex)
      const right = getColumnOffset(columnLayout, last.colIndex + 1)
      const shiftX = isColumnFrozen ? 0 : -scrollOffsets.scrollLeft
      const shiftY = isRowFrozen ? 0 : -scrollOffsets.scrollTop
      return {
        name,
        rows: rows.value,
        columns: columns.value,
        isRowFrozen,
        size: {
          width: isColumnFrozen ? `${columnLayout.frozenWidth}px` : '100%',
          height: isRowFrozen ? `${rowLayout.frozenHeight}px` : '100%',
        },
        shift: `transform: translate(${shiftX}px, ${shiftY}px)`,
        // One pixel to the left, where the line of the column before is.
        block: `left: ${left - 1}px; width: ${right - left + 1}px`,
        freezeLine: isColumnFrozen
          ? `left: ${columnLayout.frozenWidth - 1}px; height: ${rowLayout.totalHeight}px`
          : null,
      }
    })
  }

  const regions = [
    region('main', false, false),
    region('frozenColumns', false, true),
    region('head', true, false),
    region('corner', true, true),
  ]
  return computed(() => regions.flatMap(({ value }) => value ?? []))
}

function indexesFrom(first: number, last: number): number[] {
  return Array.from({ length: Math.max(0, last - first + 1) }, (_, offset) => first + offset)
}
