import { computed, shallowRef, toRaw } from 'vue'
import { applyFilters, getFilteredColumns, type FilterCondition } from '@/core/sheet/filterEngine'
import type { SheetStructureChange } from '@/stores/sheet/sheetContract'
import type { SheetStore } from '@/stores/sheet/sheetStore'
import { lowerBound, mergeAscending } from './ascending'

export type ShownRows = ReturnType<typeof useShownRows>

/**
 * Which rows the grid shows, as store indexes. Decided again when filters change, when rows come,
 * go or move, and after undo and redo; not while cells are typed: a row must not vanish under the
 * hand that corrects it.
 */
export function useShownRows(sheet: SheetStore) {
  const filters = shallowRef<readonly FilterCondition[]>([])
  /** New rows are blank, or hold what was pasted: the filters would hide them at once. */
  const insertedRowIds = shallowRef<ReadonlySet<string>>(new Set())
  /** A row that find or a report leads to although a filter hides it. */
  const searchRevealRow = shallowRef<number | null>(null)

  const filteredRowIndexes = computed(() => {
    void sheet.replayCount
    const rows = toRaw(sheet.rows)
    const passing = applyFilters(rows, filters.value)
    const ids = insertedRowIds.value
    if (ids.size === 0 || filters.value.length === 0) return passing
    return mergeAscending(
      passing,
      rows.flatMap(({ id }, index) => (ids.has(id) ? [index] : [])),
    )
  })
  const visibleRowIndexes = computed(() => {
    const row = searchRevealRow.value
    return row === null ? filteredRowIndexes.value : mergeAscending(filteredRowIndexes.value, [row])
  })
  const filteredColumns = computed(() => new Set(getFilteredColumns(filters.value)))

  /** Undefined for the names row and for blank rows. */
  function storeIndexOf(gridRow: number): number | undefined {
    return visibleRowIndexes.value[gridRow - 1]
  }

  /** Answers the grid row, and whether a filter hides it otherwise. */
  function reveal(storeIndex: number): { gridRow: number; wasHidden: boolean } {
    const filtered = filteredRowIndexes.value
    const wasHidden = filtered[lowerBound(filtered, storeIndex)] !== storeIndex
    searchRevealRow.value = wasHidden ? storeIndex : null
    return { gridRow: lowerBound(visibleRowIndexes.value, storeIndex) + 1, wasHidden }
  }

  /** Whether a filter hides a row of this kind. */
  function hidesRow(isMeant: (rowIndex: number) => boolean): boolean {
    if (filters.value.length === 0) return false
    const visible = new Set(visibleRowIndexes.value)
    return toRaw(sheet.rows).some((_, rowIndex) => !visible.has(rowIndex) && isMeant(rowIndex))
  }

  /** Answers the grid row that goes, null when none was revealed. */
  function hideRevealed(): number | null {
    if (searchRevealRow.value === null) return null
    const gridRow = lowerBound(visibleRowIndexes.value, searchRevealRow.value) + 1
    searchRevealRow.value = null
    return gridRow
  }

  /** Without a value, and with all of them, the column has no filter. */
  function setColumnFilter(
    colIndex: number,
    selectedValues: ReadonlySet<string>,
    valueCount: number,
  ): void {
    const others = filters.value.filter((condition) => condition.colIndex !== colIndex)
    const holdsBack = selectedValues.size > 0 && selectedValues.size !== valueCount
    filters.value = holdsBack
      ? [...others, { colIndex, selectedValues: new Set(selectedValues) }]
      : others
    insertedRowIds.value = new Set()
  }

  function clearFilters(): void {
    searchRevealRow.value = null
    filters.value = []
    insertedRowIds.value = new Set()
  }

  function keepInserted(ids: readonly string[]): void {
    if (filters.value.length === 0) return
    insertedRowIds.value = new Set([...insertedRowIds.value, ...ids])
  }

  function follow({ axis, mapIndex, isNewTable }: SheetStructureChange): void {
    if (isNewTable) return clearFilters()
    if (axis === 'rows') {
      if (searchRevealRow.value !== null) searchRevealRow.value = mapIndex(searchRevealRow.value)
      return
    }
    filters.value = filters.value.flatMap((condition) => {
      const colIndex = mapIndex(condition.colIndex)
      return colIndex === null ? [] : [{ ...condition, colIndex }]
    })
  }

  return {
    filters: computed(() => filters.value),
    hasFilters: computed(() => filters.value.length > 0),
    filteredColumns,
    visibleRowIndexes,
    storeIndexOf,
    reveal,
    hidesRow,
    hideRevealed,
    setColumnFilter,
    clearFilters,
    keepInserted,
    follow,
  }
}
