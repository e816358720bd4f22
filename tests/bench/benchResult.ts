export interface BenchResult {
  name: string
  value: number
  unit: string
  /** The value must not be above it. */
  limit: number
  passes: boolean
}

export function atMost(name: string, value: number, unit: string, limit: number): BenchResult {
  return { name, value, unit, limit, passes: value <= limit }
}

/** A single slow round tells of the computer, a single fast one of luck. */
export function median(values: readonly number[]): number {
  return values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)] ?? NaN
}
