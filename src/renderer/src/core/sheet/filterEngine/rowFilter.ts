import { cellText, type RowCells } from './rowCells'

/** Without a selected value a condition holds nothing back. */
export interface FilterCondition {
  readonly colIndex: number
  /** The cell texts that stay in view. */
  readonly selectedValues: ReadonlySet<string>
}

type Conditions = readonly FilterCondition[] | ReadonlyMap<unknown, FilterCondition>

/** The positions of the rows that pass every condition. */
export function applyFilters(rows: readonly RowCells[], conditions: Conditions): number[] {
  const active = activeConditions(conditions)
  const passing: number[] = []
  rows.forEach((row, index) => {
    const passes = active.every(({ colIndex, selectedValues }) =>
      selectedValues.has(cellText(row, colIndex)),
    )
    if (passes) passing.push(index)
  })
  return passing
}

export function getFilteredColumns(conditions: Conditions): number[] {
  return [...new Set(activeConditions(conditions).map(({ colIndex }) => colIndex))]
}

function activeConditions(conditions: Conditions): FilterCondition[] {
  return [...conditions.values()].filter(({ selectedValues }) => selectedValues.size > 0)
}
