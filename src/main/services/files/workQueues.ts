interface WorkQueues {
  /** Starts when the work queued before it under the same name has ended, well or not. */
  run: <T>(name: string, work: () => Promise<T>) => Promise<T>
}

export function createWorkQueues(): WorkQueues {
  const last = new Map<string, Promise<unknown>>()

  return {
    async run(name, work) {
      const previous = last.get(name) ?? Promise.resolve()
      const current = previous.then(work, work)
      last.set(name, current)
      try {
        return await current
      } finally {
        if (last.get(name) === current) last.delete(name)
      }
    },
  }
}
