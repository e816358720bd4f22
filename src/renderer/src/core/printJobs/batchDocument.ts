import type { PageSizeMicrons } from '../printing/pageSize'
import { toPageSizeMicrons } from '../rendering/pageGeometry'
import { buildLayoutPrintPage, buildPrintPage } from '../rendering/printPageBuilder'
import type { JobRun } from './planJob'
import type { PrintSource } from './printSource'

export interface BatchDocument {
  readonly html: string
  readonly pageSize: PageSizeMicrons
  /** One count for each page. Null for the compatibility method, which gets every label. */
  readonly copies: number[] | null
}

interface DocumentSettings extends Pick<PrintSource, 'pageTitle'> {
  readonly settings: Pick<PrintSource['settings'], 'output'>
}

/** Equal neighbours become one page with copies: each is painted once. */
export function batchDocument(
  labels: readonly string[],
  { page, pageWidthMm, pageHeightMm }: JobRun,
  { settings, pageTitle: title }: DocumentSettings,
): BatchDocument {
  const size = { widthMm: pageWidthMm, heightMm: pageHeightMm }
  const pages = settings.output === 'legacy' ? null : mergeEqualPages(labels, page?.perPage ?? 1)
  const sent = pages?.flatMap((merged) => merged.labels) ?? labels
  return {
    html: page
      ? buildLayoutPrintPage(sent, page, { title })
      : buildPrintPage(sent, size, { title }),
    pageSize: toPageSizeMicrons(size),
    copies: pages?.map(({ copies }) => copies) ?? null,
  }
}

function mergeEqualPages(labels: readonly string[], perPage: number) {
  const pages: { labels: readonly string[]; copies: number }[] = []
  for (let start = 0; start < labels.length; start += perPage) {
    const page = labels.slice(start, start + perPage)
    const previous = pages.at(-1)
    if (previous && sameLabels(previous.labels, page)) previous.copies += 1
    else pages.push({ labels: page, copies: 1 })
  }
  return pages
}

function sameLabels(one: readonly string[], other: readonly string[]): boolean {
  return one.length === other.length && one.every((label, index) => label === other[index])
}
