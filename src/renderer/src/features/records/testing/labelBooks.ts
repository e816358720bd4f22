import type { MultiTemplateMode } from '@/core/document/records'

interface Article {
  readonly sku: string
  price: string
  /** By template and price: labels on garments. The first price is the oldest. */
  readonly hung: Map<string, Map<string, number>>
  /** The office has sent another price since labels were hung, and not all have it yet. */
  isAnnounced: boolean
  /** The last job that listed it, what that was to print, and by template what it has left. */
  job: number
  planned: number
  readonly missing: Map<string, number>
  /** Another quantity was ordered since. */
  isNewOrder: boolean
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
    isNewOrder: true,
  }))
  return booksOf({ articles, jobs: [], totals: { ordered: 0, replaced: 0 } })
}

function booksOf(entries: Entries) {
  const { articles, jobs, totals } = entries
  const articleAt = (index: number) => articles[index]!
  const missing = (index: number, template: string) => articleAt(index).missing.get(template) ?? 0
  const hungOf = (index: number, template: string) =>
    articleAt(index).hung.get(template) ?? new Map()
  const hung = (index: number, template: string) => sumOf(hungOf(index, template).values())
  const older = (index: number, template: string) =>
    hung(index, template) - (hungOf(index, template).get(articleAt(index).price) ?? 0)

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

  function hang({ article, template }: Label, price: string, count: 1 | -1): void {
    const labels = hungOf(article, template)
    articleAt(article).hung.set(template, labels.set(price, (labels.get(price) ?? 0) + count))
  }

  function hangNew(labels: readonly Label[]): void {
    for (const label of labels) hang(label, articleAt(label.article).price, 1)
    totals.ordered += labels.length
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

    /** What a job has left, and its order still wants. */
    restOf: (job: number, wants: (article: Article) => boolean) =>
      inOrder(jobs[job]!, (index, template) => {
        const article = articleAt(index)
        return article.job === job && wants(article) ? missing(index, template) : 0
      }),

    /** So many of its labels came out. */
    noteJob(job: Job, out: number): void {
      const labels = inOrder(job, (index) => job.ordered[index] ?? 0)
      for (const [index, planned] of job.ordered.entries()) {
        if (planned === null) continue
        Object.assign(articleAt(index), { job: jobs.length, planned, isNewOrder: false })
        for (const template of job.templates) articleAt(index).missing.set(template, 0)
      }
      for (const { article, template } of labels.slice(out)) {
        articleAt(article).missing.set(template, missing(article, template) + 1)
      }
      jobs.push(job)
      hangNew(labels.slice(0, out))
    },

    noteRest(labels: readonly Label[]): void {
      for (const { article, template } of labels) {
        articleAt(article).missing.set(template, missing(article, template) - 1)
      }
      hangNew(labels)
    },

    /** The oldest prices are taken off first, and damaged labels of this price last. */
    noteReplaced(labels: readonly Label[]): void {
      for (const label of labels) {
        const { price } = articleAt(label.article)
        const others = [...hungOf(label.article, label.template)]
        const [old] = others.find(([text, count]) => text !== price && count > 0) ?? [price]
        hang(label, old, -1)
        hang(label, price, 1)
      }
      totals.replaced += labels.length
      settle()
    },
  }
}

function sumOf(counts: Iterable<number>): number {
  return [...counts].reduce((sum, count) => sum + count, 0)
}
