import type { MultiTemplateMode } from '@/core/document/records'

export interface BookedLabel {
  readonly template: string
  readonly row: number
  readonly number: number
}

interface Job {
  readonly labels: readonly BookedLabel[]
  readonly out: number
  /** Behind those, until the next job is booked. */
  inDoubt: number
  /** What has not come out, of it or of its reprints. */
  left: readonly BookedLabel[]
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
    for (const earlier of jobs) earlier.inDoubt = 0
    const sent = labels.slice(0, out + inDoubt)
    for (const label of sent) {
      const key = `${label.template} ${label.number}`
      if ((owners.get(key) ?? job) !== job) twice.push(label)
      owners.set(key, job)
    }
    for (const { row } of labels.slice(0, out)) printed[row] = (printed[row] ?? 0) + 1
  }

  /**
   * What has not come out waits with its number. Where the sheet asks for it again, the next job takes
   * that.
   */
  function nextAfter({ labels, out, inDoubt }: Omit<Job, 'left'>): number {
    const isCleared = clearsQuantities && new Set(labels.map(({ template }) => template)).size === 1
    const used = isCleared || out === 0 ? labels.slice(0, out + inDoubt) : labels
    return Math.max(labels[0]?.number ?? 0, ...used.map(({ number }) => number + 1))
  }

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
      send(jobs.length, labels, out, inDoubt)
      const job = { labels, out, inDoubt, left: labels.slice(out) }
      jobs.push(job)
      next = nextAfter(job)
      if (!clearsQuantities) return
      const templates = new Set(labels.map(({ template }) => template))
      for (const row of new Set(labels.map((label) => label.row))) {
        const waiting = labels.slice(out).filter((label) => label.row === row).length
        // One cell cannot say that a template is done and another is not.
        if (waiting === 0 || templates.size === 1) left[row] = waiting
      }
    },
    /** What a job has left of a template, as it is printed from the record. */
    rest(index: number, template = ''): BookedLabel[] {
      const job = jobs[index]
      const labels = job?.left.filter((label) => label.template === template) ?? []
      const isTaken = job && labels.some(({ number }) => number >= nextAfter(job))
      if (!isContinuing || !isTaken) return labels
      return labels.map((label, place) => ({ ...label, number: next + place }))
    },
    noteRest(index: number, labels: readonly BookedLabel[], out: number, inDoubt = 0): void {
      const job = jobs[index]!
      const waiting = job.left.filter(({ template }) => template === labels[0]?.template)
      send(index, labels, out, inDoubt)
      job.left = job.left.filter((label) => !waiting.slice(0, out).includes(label))
      if (labels[0]?.number === next) next = nextAfter({ labels, out, inDoubt })
    },
  }
}

export type Books = ReturnType<typeof openBooks>
