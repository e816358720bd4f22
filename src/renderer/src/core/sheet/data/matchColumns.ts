import type { SheetColumn } from '@/core/document/records'

export interface ColumnMatch {
  /** One for each imported column; null for one that the sheet does not have. */
  readonly mapping: readonly { incomingIndex: number; existingIndex: number | null }[]
  /** The names as they were imported. */
  readonly newColumns: readonly string[]
}

/** Only the first column of a name is matched, on both sides; blank names match each other. */
export function matchColumns(
  existing: readonly SheetColumn[],
  incomingNames: readonly string[],
): ColumnMatch {
  const existingNames = existing.map(({ name }) => name.trim())
  const unmatched = new Map(existingNames.map((name) => [name, existingNames.indexOf(name)]))
  const mapping = incomingNames.map((incomingName, incomingIndex) => {
    const name = incomingName.trim()
    const existingIndex = unmatched.get(name) ?? null
    unmatched.delete(name)
    return { incomingIndex, existingIndex }
  })
  const newColumns = incomingNames.filter((_, i) => mapping[i]?.existingIndex === null)
  return { mapping, newColumns }
}

/**
 * For each column of `to` the position of its counterpart in `from`, null without one. The n-th
 * column of a name is the counterpart of the n-th of that name, so that the way back pairs the same.
 */
export function counterparts(
  from: readonly SheetColumn[],
  to: readonly SheetColumn[],
): (number | null)[] {
  const positions = new Map<string, number[]>()
  from.forEach(({ name }, index) => {
    positions.set(name.trim(), [...(positions.get(name.trim()) ?? []), index])
  })
  return to.map(({ name }) => positions.get(name.trim())?.shift() ?? null)
}
