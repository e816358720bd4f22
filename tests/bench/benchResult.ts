export interface BenchResult {
  name: string
  value: number
  unit: string
  /** The value must not be above it. */
  limit: number
  passes: boolean
}
