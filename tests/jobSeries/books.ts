import type { MultiTemplateMode } from '@/core/document/records'

export interface BookedLabel {
  readonly template: string
  readonly row: number
  readonly number: number
}

interface Job {
  /** What has not come out of it. */
  left: readonly BookedLabel[]
  /** The sheet asks for that again, and gives it the next numbers. */
  readonly isInSheet: boolean
}

interface Shop {
  readonly quantities: readonly number[]
  readonly clearsQuantities: boolean
  /** Else each order begins at 1. */
  readonly isContinuing: boolean
}

/** What a careful clerk knows of a shop's labels: told of every one, and of nothing else. */
export function openBooks({ quantities, clearsQuantities, isContinuing }: Shop) {
  const left = [...quantities]
  const jobs: Job[] = []
  /** By template and number the job whose garment has it. */
  const owners = new Map<string, number>()
  const twice: BookedLabel[] = []
  /** By row. */
  const printed = quantities.map(() => 0)
  let next = 1

  const numbered = (labels: readonly BookedLabel[], first: number) => {
    const numbers = [...new Set(labels.map(({ number }) => number))]
    return labels.map((label) => ({ ...label, number: first + numbers.indexOf(label.number) }))
  }

  /** The labels of the next job, as they leave the printer. */
  function planned(
    rows: readonly number[] = [...left.keys()],
    templates: readonly string[] = [''],
    mode: MultiTemplateMode = 'row',
  ): BookedLabel[] {
    let number = isContinuing ? next : 1
    const garments = rows.flatMap((row) =>
      Array.from({ length: left[row] ?? 0 }, () => ({ row, number: number++ })),
    )
    const turnOf = ({ template, row }: BookedLabel) =>
      (mode === 'row' ? row * templates.length : 0) + templates.indexOf(template)
    return templates
      .flatMap((template) => garments.map((garment) => ({ template, ...garment })))
      .toSorted((one, other) => turnOf(one) - turnOf(other))
  }

  /** So many came out, and so many behind them may be out. */
  function send(job: number, labels: readonly BookedLabel[], out: number, inDoubt: number): void {
    const sent = labels.slice(0, out + inDoubt)
    for (const label of sent) {
      const key = `${label.template} ${label.number}`
      if ((owners.get(key) ?? job) !== job) twice.push(label)
      owners.set(key, job)
    }
    for (const { row } of labels.slice(0, out)) printed[row] = (printed[row] ?? 0) + 1
  }

  const behind = (labels: readonly BookedLabel[]) =>
    Math.max(next, ...labels.map(({ number }) => number + 1))

  return {
    left,
    planned,
    printed,
    next: () => next,
    lastJob: () => jobs.length - 1,
    /** Numbers that are on two garments. */
    twice: () => (isContinuing ? twice : []),
    order(row: number, quantity: number): void {
      left[row] = quantity
    },
    startAt(number: number): void {
      next = number
    },
    noteJob(labels: readonly BookedLabel[], out: number, inDoubt = 0): void {
      const isInSheet = clearsQuantities || out + inDoubt === 0
      send(jobs.length, labels, out, inDoubt)
      jobs.push({ left: labels.slice(out), isInSheet })
      next = behind(isInSheet ? labels.slice(0, out + inDoubt) : labels)
      if (!clearsQuantities) return
      const templates = new Set(labels.map(({ template }) => template))
      for (const row of new Set(labels.map((label) => label.row))) {
        const waiting = labels.slice(out).filter((label) => label.row === row).length
        // One cell cannot say that a template is done and another is not.
        if (waiting === 0 || templates.size === 1) left[row] = waiting
      }
    },
    /** By their places the jobs of which something is left. */
    unfinished: () => [...jobs.keys()].filter((job) => jobs[job]!.left.length > 0),
    /** The labels of a job's rest, as they are printed from its record. */
    rest(job: number): BookedLabel[] {
      const { left: labels, isInSheet } = jobs[job] ?? { left: [], isInSheet: false }
      return isContinuing && isInSheet ? numbered(labels, next) : [...labels]
    },
    noteRest(job: number, labels: readonly BookedLabel[], out: number, inDoubt = 0): void {
      send(job, labels, out, inDoubt)
      jobs[job]!.left = jobs[job]!.left.slice(out)
      if (jobs[job]!.isInSheet) next = behind(labels.slice(0, out + inDoubt))
    },
  }
}

export type Books = ReturnType<typeof openBooks>
