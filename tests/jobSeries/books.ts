/** What a careful clerk would know of a shop's labels: told of every one, and of nothing else. */
export function openBooks(quantities: readonly number[]) {
  const left = [...quantities]
  const sent: number[] = []
  /** Of labels that were on their way when the power went: used, whether they are out or not. */
  const doubted: number[] = []
  let next = 1
  let isContinuing = false
  /** By row, the numbers that the last job has left. */
  let rest: number[][] = []

  const piecesLeft = () => left.reduce((sum, quantity) => sum + quantity, 0)
  const isUsed = (number: number) => sent.includes(number) || doubted.includes(number)

  /** The numbers of the next job. */
  function planned(): number[] {
    const first = isContinuing ? next : 1
    return Array.from({ length: piecesLeft() }, (_, index) => first + index)
  }

  function noteJob(out: number, inFlight: number): void {
    const numbers = planned()
    sent.push(...numbers.slice(0, out))
    doubted.push(...numbers.slice(out, out + inFlight))
    use(numbers.slice(0, out + inFlight))
    let pieces = out
    rest = left.map((quantity, row) => {
      const taken = Math.min(quantity, pieces)
      left[row] = quantity - taken
      pieces -= taken
      return numbers.splice(0, quantity).slice(taken)
    })
  }

  function noteReprint(): void {
    sent.push(...missing())
    use(missing())
    for (const row of keptRows()) left[row] = 0
    rest = []
  }

  function use(numbers: readonly number[]): void {
    if (isContinuing) next = Math.max(next, ...numbers.map((number) => number + 1))
  }

  /** Whoever orders another quantity of a row wants that, and not its rest. */
  const keptRows = () => [...rest.keys()].filter((row) => left[row] === rest[row]?.length)
  const missing = () => keptRows().flatMap((row) => rest[row] ?? [])

  return {
    left,
    piecesLeft,
    planned,
    missing,
    /** The first and the last number that the next job repeats. */
    repeated: () => {
      const numbers = planned().filter(isUsed)
      return numbers.length > 0 ? [Math.min(...numbers), Math.max(...numbers)] : null
    },
    total: () => sent.length,
    isContinuing: () => isContinuing,
    next: () => next,
    noteJob,
    noteReprint,
    order(row: number, quantity: number): void {
      left[row] = quantity
    },
    continueNumbers(isWanted: boolean): void {
      isContinuing = isWanted
      if (!isWanted) return
      while (isUsed(next)) next += 1
    },
    startAt(number: number): void {
      next = number
    },
  }
}

export type Books = ReturnType<typeof openBooks>
