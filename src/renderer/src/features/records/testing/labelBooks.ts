import type { MultiTemplateMode } from '@/core/document/records'

interface Garment {
  readonly price: string
  /** The job that began the order that it was sewn for. */
  readonly order: number
  /** The record of its label's numbers. */
  log: string | null
  /** The record of its last print. */
  printedBy: string | null
}

interface Article {
  readonly sku: string
  price: string
  /** By template: garments with a label, the first ones first. */
  readonly hung: Map<string, Garment[]>
  /** The office has sent another price since labels were hung, and not all have it yet. */
  isAnnounced: boolean
  /** The last job that listed it, what that was to print, and by template what it has left. */
  job: number
  planned: number
  readonly missing: Map<string, number>
  /** Those of them that are to take the place of others. */
  readonly repeated: Map<string, number>
  order: number
  /** The record of that job. */
  log: string | null
  /** Another quantity was ordered since. */
  isNewOrder: boolean
  /** By a quantity that a file had before that job: nobody has decided against the rest. */
  isOlderOrder: boolean
}

interface Job {
  readonly templates: readonly string[]
  readonly mode: MultiTemplateMode
  /** By article; null for one that was not ticked. */
  readonly ordered: readonly (number | null)[]
}

interface Label {
  readonly article: number
  readonly template: string
}

interface Entries {
  readonly articles: readonly Article[]
  readonly jobs: Job[]
  /** Labels that came out for the first time, and in the place of others. */
  readonly totals: { ordered: number; replaced: number }
  /** By record the one that it repeats. */
  readonly repeatedBy: Map<string, string | null>
}

export type LabelBooks = ReturnType<typeof booksOf>

/** What a careful clerk knows of a shop's garments: told of every label, and of nothing else. */
export function openLabelBooks(skus: readonly string[], price: string): LabelBooks {
  const articles = skus.map((sku) => ({
    sku,
    price,
    hung: new Map(),
    isAnnounced: false,
    job: -1,
    planned: 0,
    missing: new Map(),
    repeated: new Map(),
    order: -1,
    log: null,
    isNewOrder: true,
    isOlderOrder: false,
  }))
  return booksOf({ articles, jobs: [], totals: { ordered: 0, replaced: 0 }, repeatedBy: new Map() })
}

function booksOf(entries: Entries) {
  const { articles, jobs, totals, repeatedBy } = entries
  const articleAt = (index: number) => articles[index]!
  const missing = (index: number, template: string) => articleAt(index).missing.get(template) ?? 0
  const repeated = (index: number, template: string) => articleAt(index).repeated.get(template) ?? 0
  const hungOf = (index: number, template: string) => articleAt(index).hung.get(template) ?? []
  const hung = (index: number, template: string) => hungOf(index, template).length
  const isOlder = (index: number) => (garment: Garment) => garment.price !== articleAt(index).price
  const older = (index: number, template: string) =>
    hungOf(index, template).filter(isOlder(index)).length

  /** As they leave the printer. */
  function inOrder(
    { templates, mode }: Job,
    piecesOf: (index: number, template: string) => number,
  ) {
    const indexes = [...articles.keys()]
    const labels = indexes.flatMap((article) =>
      templates.map((template) => ({ article, template })),
    )
    const turnOf = ({ template }: Label) => (mode === 'template' ? templates.indexOf(template) : 0)
    return labels
      .toSorted((one, other) => turnOf(one) - turnOf(other))
      .flatMap((label) => Array<Label>(piecesOf(label.article, label.template)).fill(label))
  }

  /** An older price is replaced first, and of those one that this record has printed. */
  function firstOf({ article, template }: Label, log: string | null, order?: number): Garment {
    const turnOf = (garment: Garment) =>
      Number(!isOlder(article)(garment)) * 2 + Number(garment.log !== log)
    return hungOf(article, template)
      .filter((garment) => order === undefined || garment.order === order)
      .toSorted((one, other) => turnOf(one) - turnOf(other))[0]!
  }

  function replace({ article, template }: Label, garment: Garment, log = garment.log): void {
    const { price, hung: labels } = articleAt(article)
    const others = hungOf(article, template).filter((one) => one !== garment)
    labels.set(template, [...others, { ...garment, price, log, printedBy: null }])
  }

  /** In the place of one that the last job was to replace. False: there is none left. */
  function replaceLeft(label: Label): boolean {
    const { article: index, template } = label
    const article = articleAt(index)
    const left = repeated(index, template)
    if (left === 0) return false
    article.repeated.set(template, left - 1)
    article.missing.set(template, missing(index, template) - 1)
    replace(label, firstOf(label, article.log, article.order), null)
    totals.replaced += 1
    return true
  }

  /** By the record itself, or one that repeats it. */
  function isPrintedBy({ printedBy }: Garment, log: string): boolean {
    for (let id = printedBy; id; id = repeatedBy.get(id) ?? null) if (id === log) return true
    return false
  }

  function hangOrdered(ordered: readonly Label[]): void {
    for (const label of ordered) {
      if (replaceLeft(label)) continue
      const { article: index, template } = label
      const { hung: labels, missing: left, order, price } = articleAt(index)
      left.set(template, missing(index, template) - 1)
      labels.set(template, [
        ...hungOf(index, template),
        { price, order, log: null, printedBy: null },
      ])
      totals.ordered += 1
    }
    settle()
  }

  function settle(): void {
    for (const [index, article] of articles.entries()) {
      const isDone = [...article.hung.keys()].every((template) => older(index, template) === 0)
      if (isDone) article.isAnnounced = false
    }
  }

  return {
    articles,
    jobs,
    totals,
    missing,
    hung,
    older,
    inOrder,
    settle,
    copy: () => booksOf(structuredClone(entries)),
    /** What the office should read. */
    pieces: () => ({
      ordered: articles.map((article, index) =>
        sumOf([...article.hung.keys()].map((template) => hung(index, template))),
      ),
      replaced: totals.replaced,
    }),
    textOf: ({ article, template }: Label) =>
      `${template} ${articleAt(article).sku} ${articleAt(article).price}`,

    /** What a job has left, and its order still wants. Nobody wants old labels to stay. */
    restOf: (job: number, wants: (article: Article) => boolean) =>
      inOrder(jobs[job]!, (index, template) => {
        const article = articleAt(index)
        if (article.job !== job) return 0
        return wants(article) ? missing(index, template) : repeated(index, template)
      }),

    /**
     * What would be begun anew by whoever orders this: labels on garments that it repeats. Null when
     * he orders anything else, too.
     */
    begunAnew({ templates, ordered }: Job, isRest: (index: number) => boolean) {
      const again = [...articles.keys()].filter((index) => ordered[index] && !isRest(index))
      if (again.some((index) => ordered[index] !== articleAt(index).planned)) return null
      const unfinished = again.filter((index) =>
        templates.some((template) => missing(index, template) > 0),
      )
      const stopped = new Set(unfinished.map((index) => articleAt(index).job))
      const meant = again.filter((index) => stopped.has(articleAt(index).job))
      const ofOrder = (index: number, template: string) =>
        hungOf(index, template).filter(({ order }) => order === articleAt(index).order)
      const changedOf = (indexes: readonly number[]) =>
        indexes.some((index) =>
          templates.some((template) => ofOrder(index, template).some(isOlder(index))),
        )
      return {
        articles: meant,
        pieces: sumOf(
          meant.flatMap((index) =>
            templates.map(
              (template) =>
                articleAt(index).planned - missing(index, template) + repeated(index, template),
            ),
          ),
        ),
        isStopped: stopped.size > 0,
        isChanged: changedOf(stopped.size > 0 ? meant : again),
      }
    },

    /** So many of its labels came out. Those of articles that are begun anew repeat the first ones. */
    noteJob(job: Job, out: number, begunAnew: readonly number[] = []): void {
      for (const [index, planned] of job.ordered.entries()) {
        if (planned === null) continue
        const article = articleAt(index)
        const isAnew = begunAnew.includes(index)
        for (const template of job.templates) {
          const fresh = missing(index, template) - repeated(index, template)
          article.repeated.set(template, isAnew ? planned - fresh : 0)
          article.missing.set(template, planned)
        }
        const order = isAnew ? article.order : jobs.length
        const news = { isNewOrder: false, isOlderOrder: false }
        Object.assign(article, { job: jobs.length, planned, order, ...news })
      }
      jobs.push(job)
      hangOrdered(inOrder(job, (index) => job.ordered[index] ?? 0).slice(0, out))
    },

    noteRest: hangOrdered,

    noteReplaced(labels: readonly Label[], log: string | null = null): void {
      for (const label of labels) {
        if (replaceLeft(label)) continue
        const garment = firstOf(label, log)
        if (isOlder(label.article)(garment)) replace(label, garment)
        totals.replaced += 1
      }
      settle()
    },

    /** In the place of damaged ones that say the same. */
    noteRepeated(labels: readonly Label[]): void {
      totals.replaced += labels.length
    },

    /** Whether the labels of this record have the old price, or null where only some of them have. */
    isOlder(index: number, template: string, log: string): boolean | null {
      const own = hungOf(index, template).filter((garment) => isPrintedBy(garment, log))
      const old = own.filter(isOlder(index)).length
      return old === own.length ? old > 0 || null : old > 0 ? null : false
    },

    /** The last job has its record. */
    noteRecord(id: string, reprintOf: string | null): void {
      repeatedBy.set(id, reprintOf)
      for (const article of articles) {
        if (article.job === jobs.length - 1 && reprintOf === null) article.log = id
        for (const garment of [...article.hung.values()].flat()) {
          garment.log ??= id
          garment.printedBy ??= id
        }
      }
    },
  }
}

function sumOf(counts: Iterable<number>): number {
  return [...counts].reduce((sum, count) => sum + count, 0)
}
