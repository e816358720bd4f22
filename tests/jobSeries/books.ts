/** What stands on a label: no number, or one behind this text. */
type LotText = string | null

export interface BookedLabel {
  readonly row: number
  readonly lot: LotText
  readonly number: number
}

/** What a careful clerk would know of a shop's labels: told of every one, and of nothing else. */
export function openBooks(quantities: readonly number[]) {
  const left = [...quantities]
  /** By row. */
  const printed = quantities.map(() => 0)
  /** Also of labels that were on their way when the power went, whether they are out or not. */
  const used = new Set<string>()
  /** By row. */
  let lots: readonly LotText[] = quantities.map(() => '')
  let next = 1
  let isContinuing = false
  /** By row, what the last job has left. */
  let rest: BookedLabel[][] = []

  const piecesLeft = () => sumOf(left)

  /** The labels of the next job. */
  function planned(): BookedLabel[] {
    let number = isContinuing ? next : 1
    return left.flatMap((quantity, row) =>
      Array.from({ length: quantity }, () => ({ row, lot: lots[row] ?? null, number: number++ })),
    )
  }

  function noteJob(out: number, inFlight: number): void {
    const labels = planned()
    use(labels.slice(0, out + inFlight))
    let pieces = out
    rest = left.map((quantity, row) => {
      const taken = Math.min(quantity, pieces)
      left[row] = quantity - taken
      printed[row] = (printed[row] ?? 0) + taken
      pieces -= taken
      return labels.splice(0, quantity).slice(taken)
    })
  }

  /** Of what is missing. */
  function noteReprint(out = missing().length, inFlight = 0): void {
    const labels = missing()
    use(labels.slice(0, out + inFlight))
    for (const { row } of labels.slice(0, out)) {
      rest[row]?.shift()
      left[row] = (left[row] ?? 0) - 1
      printed[row] = (printed[row] ?? 0) + 1
    }
  }

  function use(labels: readonly BookedLabel[]): void {
    for (const label of labels) {
      if (label.lot === null) continue
      used.add(textOf(label))
      if (isContinuing) next = Math.max(next, label.number + 1)
    }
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
    repeated: (labels = planned()) => {
      const numbers = labels.flatMap((label) => (used.has(textOf(label)) ? label.number : []))
      return numbers.length > 0 ? [Math.min(...numbers), Math.max(...numbers)] : null
    },
    total: () => sumOf(printed),
    printed: () => [...printed],
    isContinuing: () => isContinuing,
    next: () => next,
    noteJob,
    noteReprint,
    order(row: number, quantity: number): void {
      left[row] = quantity
    },
    printOn(wanted: readonly LotText[]): void {
      lots = wanted
    },
    /** They go on behind what is used of any lot that the shop could print now. */
    continueNumbers(isWanted: boolean, possible: readonly LotText[]): void {
      isContinuing = isWanted
      if (!isWanted) return
      while (possible.some((lot) => lot !== null && used.has(textOf({ lot, number: next }))))
        next += 1
    },
    startAt(number: number): void {
      next = number
    },
  }
}

export type Books = ReturnType<typeof openBooks>

export function textOf({ lot, number }: Pick<BookedLabel, 'lot' | 'number'>): string {
  return lot === null ? '' : lot + number
}

function sumOf(counts: readonly number[]): number {
  return counts.reduce((sum, count) => sum + count, 0)
}
