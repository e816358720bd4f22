import type { SheetColumn } from '@/core/document/records'

export interface ColumnMatch {
  /** One for each imported column; null for one that the sheet does not have. */
  readonly mapping: readonly { incomingIndex: number; existingIndex: number | null }[]
  /** The names as they were imported. */
  readonly newColumns: readonly string[]
}

/**
 * By name: only the first column of a name is matched, on both sides; blank names match each other.
 * `linked` has the position in the sheet for imported columns that are known to continue a column,
 * whatever that is called.
 */
export function matchColumns(
  existing: readonly SheetColumn[],
  incomingNames: readonly string[],
  linked: ColumnPositions = [],
): ColumnMatch {
  const existingNames = existing.map(({ name }) => name.trim())
  const unmatched = new Map<string, number>()
  existingNames.forEach((name, index) => {
    if (!linked.includes(index) && !unmatched.has(name)) unmatched.set(name, index)
  })
  const mapping = incomingNames.map((incomingName, incomingIndex) => {
    const known = linked[incomingIndex] ?? null
    if (known !== null) return { incomingIndex, existingIndex: known }
    const name = incomingName.trim()
    const existingIndex = unmatched.get(name) ?? null
    unmatched.delete(name)
    return { incomingIndex, existingIndex }
  })
  const newColumns = incomingNames.filter((_, i) => mapping[i]?.existingIndex === null)
  return { mapping, newColumns }
}

/** For each column of one sheet the position of its counterpart in another, null without one. */
export type ColumnPositions = readonly (number | null)[]

/**
 * The columns of `from` in those of `to`. The n-th column of a name is the counterpart of the n-th
 * of that name, so that the way back pairs the same. Nameless columns of two sheets have nothing to
 * do with each other.
 */
export function counterparts(
  from: readonly SheetColumn[],
  to: readonly SheetColumn[],
  linked: ColumnPositions = [],
): ColumnPositions {
  const positions = new Map<string, number[]>()
  from.forEach(({ name }, index) => {
    if (linked.includes(index) || name.trim() === '') return
    const namesakes = positions.get(name.trim())
    if (namesakes) namesakes.push(index)
    else positions.set(name.trim(), [index])
  })
  return to.map(({ name }, i) => linked[i] ?? positions.get(name.trim())?.shift() ?? null)
}

export function reverse(positions: ColumnPositions, columnCount: number): ColumnPositions {
  const reversed = Array<number | null>(columnCount).fill(null)
  positions.forEach((position, index) => {
    if (position !== null) reversed[position] ??= index
  })
  return reversed
}
