export type Random = ReturnType<typeof seededRandom>

/** The same numbers for the same seed, so that a failure comes again. */
export function seededRandom(seed: number) {
  let state = seed
  const below = (limit: number) => {
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0
    return Math.floor((state / 2 ** 32) * limit)
  }
  function pick<T>(values: readonly [T, ...T[]]): T
  function pick<T>(values: readonly T[]): T | undefined
  function pick<T>(values: readonly T[]) {
    return values[below(values.length)]
  }
  const some = <T>(limit: number, create: (index: number) => T) =>
    Array.from({ length: below(limit + 1) }, (_, index) => create(index))
  return { below, pick, some }
}
