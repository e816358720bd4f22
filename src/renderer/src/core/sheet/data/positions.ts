/** Puts each value where it stands in the result; `positions` are ascending. */
export function insertAt<T>(
  list: readonly T[],
  positions: readonly number[],
  values: readonly T[],
): T[] {
  const result: T[] = []
  let next = 0
  for (const entry of list) {
    while (positions[next] === result.length) result.push(...values.slice(next, ++next))
    result.push(entry)
  }
  return result.concat(values.slice(next))
}

export function removeAt<T>(list: readonly T[], positions: readonly number[]): T[] {
  const removed = new Set(positions)
  return list.filter((_, index) => !removed.has(index))
}

/** Each position that the list has, once and ascending. */
export function validPositions(positions: readonly number[], length: number): number[] {
  const valid = positions.filter((at) => Number.isInteger(at) && at >= 0 && at < length)
  return [...new Set(valid.toSorted((a, b) => a - b))]
}

export function positionsFrom(start: number, count: number): number[] {
  return Array.from({ length: count }, (_, offset) => start + offset)
}
