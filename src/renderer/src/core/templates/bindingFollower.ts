import { scene } from '@/config/scene'
import { findColumnBinding } from '../document/columnBinding'
import { indexToColumnKey } from '../document/columnKeys'
import type { ColumnRef, SheetColumn } from '../document/records'
import type { ColumnMove } from '../sheet/data/columnMoves'
import { tryColumnKeyToIndex } from '../sheet/gridGeometry'

export type FollowBinding = (binding: ColumnRef) => ColumnRef

/**
 * How a binding goes on reading the column that it read, whatever a change does to the columns. One
 * that lost its column reads no other, until a column gets the header that it names.
 */
export function bindingFollower(
  from: readonly SheetColumn[],
  to: readonly SheetColumn[],
  { mapIndex, isSame }: ColumnMove,
): FollowBinding {
  const headersBefore = new Map(from.map(({ name }, index) => [mapIndex(index), name.trim()]))
  const newlyNamed = to.filter(({ name }, index) => {
    const header = name.trim()
    return header !== '' && header !== headersBefore.get(index)
  })

  return (binding) => {
    const index = positionOf(binding, from)
    const target = index === null ? null : mapIndex(index)
    const columnName = nameAfter(binding, index, target)
    const followed = { columnKey: target === null ? '' : indexToColumnKey(target), columnName }
    const { index: found, status } = findColumnBinding(to, followed)
    const renewed = newlyNamed.find(({ name }) => name.trim() === columnName.trim())
    const isFound = target !== null && (found === target || found === -1)
    if (isFound && !(renewed && status === 'byKey')) return followed

    if (renewed) return { columnKey: renewed.key, columnName }
    // The name alone would lead to a namesake, or to nothing that anybody could look for.
    const isNameEnough = found === -1 && columnName.trim() !== ''
    return isNameEnough ? followed : { ...followed, columnName: nameOf(index, target) }
  }

  /** Where the letter is the rule, a column may get another header and no label doubts it. */
  function nameAfter(binding: ColumnRef, index: number | null, target: number | null): string {
    const isRenamed =
      index !== null && isSame(index) && findColumnBinding(from, binding).status === 'byColumn'
    return (isRenamed && to[target ?? -1]?.name.trim()) || binding.columnName
  }

  function nameOf(index: number | null, target: number | null): string {
    if (target !== null) return to[target]?.name ?? ''
    const lost = from[index ?? -1]
    return lost ? scene.bindingCheck.lostColumn(lost.key, lost.name.trim()) : ''
  }
}

/** A lost letter lies past the end of the sheet. Null for a binding without one. */
function positionOf(binding: ColumnRef, columns: readonly SheetColumn[]): number | null {
  const { index } = findColumnBinding(columns, binding)
  return index === -1 ? tryColumnKeyToIndex(binding.columnKey) : index
}
