/*
 * Builds a random order from a seed and draws its labels by four routes: the batches sent to the
 * printer, the export page, the live row, and a preview plan rebuilt from a snapshot. The
 * preview's labels are the yardstick: paper must equal all of them in order, while the export and
 * the live row are held only against those of the first template. Labels are compared as the
 * markup of parsed elements, not as pixels. The snapshot is taken before printing, and the preview
 * gets its own Pinia only after printing has ended.
 */
import { createPinia, disposePinia, setActivePinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import type { PreviewSnapshot } from '@bridge/records'
import { renderPiece } from '@/core/printJobs/batchLabels'
import { buildExportPage } from '@/core/printJobs/exportPage'
import { slotAt } from '@/core/printJobs/jobLayout'
import { readSnapshotTemplates } from '@/core/printJobs/jobTemplates'
import { BarcodeCache } from '@/core/rendering/barcodes/barcodeCache'
import { loadLabelTools } from '@/core/rendering/labelTools'
import { renderLabel } from '@/core/rendering/labelRenderer'
import type { LabelBitmap } from '@/core/rendering/types'
import { piecePosition } from '@/core/serial/rowOrigin'
import { usePreviewLinkStore } from '@/stores/preview/previewLinkStore'
import { useDirectPrint } from '@/stores/print/directPrint'
import { useLiveRow } from '@/stores/print/liveRow'
import { usePrintStore } from '@/stores/print/printStore'
import { sheetLabels } from '@/stores/print/sheetLabels'
import { openPrintingPage, type SentBatch } from '@/stores/print/testing/openPrintingPage'
import { useUiStore } from '@/stores/ui/uiStore'
import { seededRandom } from '@/testing/seededRandom'
import { usePreviewPlan } from './rendering/usePreviewPlan'
import { randomOrder } from './testing/randomOrder'

/** Raised by hand after a change of drawing or counting. */
const SEEDS = 40

/** Each label as it leaves the printer. */
function labelsIn({ html, copies }: Pick<SentBatch, 'html'> & Partial<SentBatch>): string[] {
  const pages = new DOMParser().parseFromString(html, 'text/html').querySelectorAll('.page')
  return [...pages].flatMap((page, index) => {
    const labels = [...page.querySelectorAll('.label')].map(({ outerHTML }) => outerHTML)
    // A batch may hold a page once together with its number of copies: one page of two labels with
    // 3 copies gives six labels. Without copies a page counts once.
    return Array.from({ length: copies?.[index] ?? 1 }, () => labels).flat()
  })
}

/**
 * Wrapped in a page and parsed like the others, so that a difference in serialising cannot make
 * equal labels differ.
 */
const labelIn = (html: string) => labelsIn({ html: `<div class="page">${html}</div>` })[0]

/** Null when the job was refused. */
async function printAll(batches: SentBatch[]): Promise<string[] | null> {
  const direct = useDirectPrint()
  // Some rows leave the code of their labels blank, which is asked about.
  const started = direct.start().then(() => {
    // A question is answered by starting again with what closeQuestion handed back; an empty list
    // means that no second start is needed.
    const asked = direct.closeQuestion()
    return asked.length > 0 ? direct.start(asked) : undefined
  })
  const printed: string[] = []
  const isOver = () => direct.feedback !== null || direct.progress.state === 'completed'
  for (;;) {
    // A waiting batch goes before the end of the job, so batches sent just before completion are
    // still collected. The loop ends once the job is over and the queue is empty.
    await vi.waitUntil(() => batches[0] ?? isOver(), { interval: 1 })
    const batch = batches.shift()
    if (!batch) break
    printed.push(...labelsIn(batch))
    await batch.answer()
    direct.resume()
  }
  await started
  return direct.feedback === null ? printed : null
}

/** In a page of its own, as the preview window is. */
function previewed(snapshot: PreviewSnapshot) {
  const pinia = createPinia()
  setActivePinia(pinia)
  usePrintStore().replacePreviewData(snapshot)
  const scope = effectScope()
  const plan = scope.run(() => usePreviewPlan(() => readSnapshotTemplates(snapshot)).plan.value)
  if (!plan) throw new Error('There is no preview')
  const cache = new BarcodeCache<LabelBitmap>()
  const labels = plan.pagination.pieces.map((piece) => {
    const slot = slotAt(plan.layout, piece.rowIndex)
    return {
      ...slot,
      place: piecePosition(plan.origins[slot.sourceIndex]!, piece.indexInRow),
      label: labelIn(renderPiece(plan, piece, cache).html),
    }
  })
  scope.stop()
  disposePinia(pinia)
  return { labels, rowNumbers: plan.source.rowNumbers }
}

it.each(Array.from({ length: SEEDS }, (_, seed) => seed))(
  'live label, preview, files and paper show the same labels (seed %i)',
  async (seed) => {
    const random = seededRandom(seed)
    await loadLabelTools()
    const order = randomOrder(random)
    const preferences = { printMethod: random.pick(['tspl', 'legacy']) }
    const { project, batches } = await openPrintingPage(order, preferences)
    const [live, ui, print] = [useLiveRow(), useUiStore(), usePrintStore()]
    print.setSelectedTemplateIds(order.templates.map(({ id }) => id))
    print.setMultiTemplateMode(random.pick(['row', 'template']))

    const design = { elements: order.templates[0]?.elements ?? [], label: project.label }
    const exported = labelsIn(await buildExportPage(sheetLabels(design), '', new Date()))
    // The live content follows the current row, so it is read right after each move.
    const lives = order.sheet.rows.map((_, index) => {
      ui.sheetCurrentRow = index
      return live.content
    })
    const snapshot = structuredClone(usePreviewLinkStore().createPreviewSnapshot())
    const printed = await printAll(batches)

    const { labels, rowNumbers } = previewed(snapshot)
    // A refused job gives null, and only this comparison is then left out.
    if (printed) expect(printed).toEqual(labels.map(({ label }) => label))
    const ofFirst = labels.filter(({ templateIndex }) => templateIndex === 0)
    expect(exported).toEqual(ofFirst.map(({ label }) => label))
    for (const { sourceIndex, place, label } of ofFirst) {
      // Row number 2 is the first data row, so row number 5 finds lives[3]. Without a row number
      // the index is -2, and the present live content is used instead.
      const content = lives[(rowNumbers[sourceIndex] ?? 0) - 2] ?? live.content
      expect(labelIn(renderLabel({ ...content, ...place, ...design }).html)).toBe(label)
    }
  },
)
