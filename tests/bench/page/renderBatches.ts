/*
 * Renders the labels of a project that arrives as JSON and times only that step; joining the
 * finished labels into page documents happens after the clock has been read.
 */
import type { Project } from '@/core/document/records'
import { renderLabel } from '@/core/rendering/labelRenderer'
import { buildPrintPage } from '@/core/rendering/printPageBuilder'
import { loadLabelTools } from '@/core/rendering/labelTools'

export interface RenderedBatches {
  /** Of `renderLabel` alone. */
  readonly renderMs: number
  readonly documents: readonly string[]
}

/** One label for each row of the project, as page documents of so many labels. */
export default async function renderBatches(argument: string): Promise<RenderedBatches> {
  const { project, batchSize }: { project: Project; batchSize: number } = JSON.parse(argument)
  const { label, sheet, templates } = project
  await loadLabelTools()
  const input = { elements: templates[0]?.elements ?? [], columns: sheet.columns, label }
  const start = performance.now()
  const labels = sheet.rows.map((row) => renderLabel({ ...input, row }).html)
  const renderMs = performance.now() - start
  const size = { widthMm: label.width, heightMm: label.height }
  // The length is cut to a whole number, so the row count has to be a multiple of batchSize: 2,000
  // rows at 2,000 a batch give one document, slice 0 to 2,000.
  const documents = Array.from({ length: labels.length / batchSize }, (_, index) =>
    buildPrintPage(labels.slice(index * batchSize, (index + 1) * batchSize), size),
  )
  return { renderMs, documents }
}
