/** What stands on a label: no number, or one behind this text. */
type LotText = string | null

export interface BookedLabel {
  readonly row: number
  readonly lot: LotText
  readonly number: number
}

/** What the last job of a template has left of a row. */
interface Rest {
  readonly job: number
  readonly row: number
  readonly template: string
  readonly labels: BookedLabel[]
  /** Whoever lets each job begin anew has numbers twice, and wants the rest to go on like that. */
  readonly mayRepeat: boolean
}

/** What a careful clerk would know of a shop's labels: told of every one, and of nothing else. */
export function openBooks(quantities: readonly number[]) {
  const left = [...quantities]
  /** By row. */
  const printed = quantities.map(() => 0)
  /** Also texts of labels that were on their way when the power went: those of this rest. */
  const used = new Map<string, Rest | null>()
  /** By row. */
  let lots: readonly LotText[] = quantities.map(() => '')
  let ticked: readonly number[] = [...quantities.keys()]
  let next = 1
  let isContinuing = false
  let jobCount = 0
  let template = ''
  let rests: readonly Rest[] = []

  const quantityOf = (row: number) => (ticked.includes(row) ? (left[row] ?? 0) : 0)
  const piecesLeft = () => sumOf([...left.keys()].map(quantityOf))

  /** The labels of the next job. */
  function planned(): BookedLabel[] {
    let number = isContinuing ? next : 1
    return [...left.keys()].flatMap((row) =>
      Array.from({ length: quantityOf(row) }, () => {
        return { row, lot: lots[row] ?? null, number: number++ }
      }),
    )
  }

  function noteJob(out: number, inFlight: number): void {
    const labels = planned()
    const job = jobCount++
    const isReplaced = (rest: Rest) => rest.template === template && ticked.includes(rest.row)
    rests = [
      ...rests.filter((rest) => !isReplaced(rest)),
      ...ticked.map((row) => {
        const own = labels.filter((label) => label.row === row)
        return { job, row, template, labels: own, mayRepeat: !isContinuing }
      }),
    ]
    send(job, labels.slice(0, out), labels.slice(out, out + inFlight))
  }

  /** The next of each row's rest came out as these, and others may have. */
  function send(job: number, out: readonly BookedLabel[], inFlight: readonly BookedLabel[]): void {
    for (const label of out) {
      const { row } = label
      restOf(job, row)?.labels.shift()
      left[row] = (left[row] ?? 0) - 1
      printed[row] = (printed[row] ?? 0) + 1
      use(label, null)
    }
    for (const label of inFlight) use(label, restOf(job, label.row) ?? null)
  }

  const restOf = (job: number, row: number) =>
    rests.find((rest) => rest.job === job && rest.row === row)

  function use(label: BookedLabel, rest: Rest | null): void {
    if (label.lot === null) return
    used.set(textOf(label), rest)
    if (isContinuing) next = Math.max(next, label.number + 1)
  }

  /** Whoever orders another quantity of a row wants that, and not its rest. */
  const missing = (job = jobCount - 1) =>
    rests.flatMap((rest) =>
      rest.job === job && left[rest.row] === rest.labels.length ? rest.labels : [],
    )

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
    noteReprint(
      job = jobCount - 1,
      out = missing(job),
      inFlight: readonly BookedLabel[] = [],
    ): void {
      send(job, out, inFlight)
    },
    /** Of what a rest prints now: labels whose text another one has. */
    twice: (job: number, labels: readonly BookedLabel[]) =>
      labels.filter((label) => {
        const rest = restOf(job, label.row)
        const isPlanned = rest?.labels.some(({ number }) => number === label.number)
        const owner = used.get(textOf(label))
        if (label.lot === null || owner === undefined || owner === rest) return false
        return !(rest?.mayRepeat && isPlanned)
      }),
    tick(rows: readonly number[]): void {
      ticked = rows
    },
    order(row: number, quantity: number): void {
      left[row] = quantity
    },
    printOn(name: string, wanted: readonly LotText[]): void {
      template = name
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
