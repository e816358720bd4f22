/** Where the time of one batch went, in whole milliseconds, for its line in the log. */
export interface StageTimer {
  readonly stages: Record<string, number>
  /** Ends a stage that began at the previous mark. */
  mark: (stage: string) => void
  total: () => number
}

export function createStageTimer(now: () => number = () => performance.now()): StageTimer {
  const startedAt = now()
  let markedAt = startedAt
  const stages: Record<string, number> = {}
  return {
    stages,
    mark(stage) {
      const time = now()
      stages[stage] = Math.round(time - markedAt)
      markedAt = time
    },
    total: () => Math.round(now() - startedAt),
  }
}
