/** The first position whose value is not below the one searched for. */
export function lowerBound(ascending: readonly number[], value: number): number {
  let low = 0
  let high = ascending.length
  while (low < high) {
    const middle = (low + high) >> 1
    if ((ascending[middle] ?? Infinity) < value) low = middle + 1
    else high = middle
  }
  return low
}

/** Each value once. */
export function mergeAscending(a: readonly number[], b: readonly number[]): number[] {
  const merged: number[] = []
  let nextOfB = 0
  for (const value of a) {
    while ((b[nextOfB] ?? Infinity) < value) merged.push(b[nextOfB++] ?? value)
    if (b[nextOfB] === value) nextOfB++
    merged.push(value)
  }
  return [...merged, ...b.slice(nextOfB)]
}
