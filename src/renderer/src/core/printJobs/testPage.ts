/*
 * Renders one test label and repeats it until a page is full. The width check comes first and ends
 * the work with a reason, before any label tools are loaded.
 */
import { scene } from '@/config/scene'
import type { LabelLayout } from '../document/records'
import type { PrintSettings } from '../printing/printSettings'
import { renderLabel } from '../rendering/labelRenderer'
import { loadLabelTools } from '../rendering/labelTools'
import { createPrintTestTemplate } from '../rendering/printTestTemplate'
import { batchDocument, type BatchDocument } from './batchDocument'
import { jobRunOf, tooWideReason } from './planJob'

/**
 * Belongs to no sheet: the row is made up for rendering and has no cells.
 */
const TEST_ROW_ID = 'test-page'

/** One printed page full of test labels, or why this paper cannot be printed. */
export async function buildTestPage(
  label: LabelLayout,
  settings: PrintSettings,
): Promise<BatchDocument | { blocked: string }> {
  const blocked = tooWideReason(settings.output, { labels: [label] })
  if (blocked !== null) return { blocked }
  await loadLabelTools()
  const elements = createPrintTestTemplate(label.width, label.height, settings.dpi)
  const { html } = renderLabel({
    elements,
    row: { id: TEST_ROW_ID, cells: [] },
    columns: [],
    label,
  })
  // The run is planned without templates, just to learn how the page is divided.
  const run = jobRunOf({ label, templateIndexes: [] }, settings.output, { templates: [] })
  // A run without a page gets a single label; with 12 per page the same HTML is used 12 times.
  const labels = Array.from({ length: run.page?.perPage ?? 1 }, () => html)
  return batchDocument(labels, run, { settings, pageTitle: scene.preview.printTestPage.action })
}
