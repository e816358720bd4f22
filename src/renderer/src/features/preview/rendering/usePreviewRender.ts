/*
 * Renders the pages of a preview plan as HTML in two loops that share one generation: pumpVisible
 * fills the view and its neighbours, while prepareAll walks through all pages so that each label's
 * problems reach the print store. Both draw through renderPage, whose known flags keep a page from
 * being recorded twice. A new plan, a cancel or the end of the scope replaces or drops the
 * generation, and a loop still waiting for its turn then finds itself stale and stops. Because
 * renderPage never awaits, the two loops cannot interleave within a page.
 */
import { computed, onScopeDispose, ref, shallowReactive, watch } from 'vue'
import { appConfig } from '@/config/appConfig'
import { scene } from '@/config/scene'
import { renderPiece } from '@/core/printJobs/batchLabels'
import { slotAt } from '@/core/printJobs/jobLayout'
import { BarcodeCache } from '@/core/rendering/barcodes/barcodeCache'
import { nextTurn } from '@/core/slices'
import { rowNumberOf } from '@/core/quantity/printRange'
import type { PrintPiece } from '@/core/rendering/pagination'
import { UnprintableRowError } from '@/core/rendering/renderRow'
import type { LabelBitmap, LabelRenderResult } from '@/core/rendering/types'
import { writeLog } from '@/stores/pageLog'
import { usePrintStore } from '@/stores/print/printStore'
import { unexpectedError } from '@/utils/errorMessages'
import type { PreviewPlan } from './previewPlan'
import { expandRange, pagesIn, type VisibleRange } from './visibleRange'

interface RenderedPreviewSlot {
  readonly pieceIndex: number
  /** Its place on the page. */
  readonly slotIndex: number
  readonly html: string
  readonly hasIssue: boolean
  readonly requiredMissing: boolean
}

export interface RenderedPreviewPage {
  readonly pageIndex: number
  readonly slots: readonly RenderedPreviewSlot[]
}

type PreviewRenderPhase = 'idle' | 'ready' | 'cancelled'
export type PreviewRender = ReturnType<typeof usePreviewRender>

/** The work on one plan. Its loops end at their next page once it is no longer the current one. */
interface Generation {
  readonly plan: PreviewPlan
  /** Pages whose problems are recorded. */
  readonly known: Uint8Array
  isPumping: boolean
}

/**
 * Draws the pages in view and keeps only those. Beside that it visits every label once, page by
 * page, for its problems.
 */
export function usePreviewRender(currentPlan: () => PreviewPlan | null) {
  const print = usePrintStore()
  const pages = shallowReactive(new Map<number, RenderedPreviewPage>())
  const phase = ref<PreviewRenderPhase>('idle')
  const renderFailure = ref<string | null>(null)
  // Shared by all generations: a new plan does not clear it, only cancel and dispose do.
  const barcodeCache = new BarcodeCache<LabelBitmap>()
  let generation: Generation | null = null
  // Outlives a generation, so a new plan is drawn at once where the user is looking. If its start
  // lies beyond the new plan's last pages, expandRange and pagesIn turn it into an empty list.
  let visible: VisibleRange | null = null
  let renderCalls = 0

  watch(currentPlan, restart, { immediate: true })
  onScopeDispose(dispose)

  function restart(plan: PreviewPlan | null): void {
    const totalPages = plan?.pagination.totalPages ?? 0
    reset(totalPages > 0 ? 'ready' : 'idle')
    print.setTotalPages(totalPages)
    if (!plan || totalPages === 0) return print.setPreparation({ state: 'idle', done: 0, total: 0 })
    generation = { plan, known: new Uint8Array(totalPages), isPumping: false }
    // With a range already set, this loop draws its first page before it yields. A page in view
    // thus comes before the background pass, which then need not draw it again.
    void pumpVisible(generation)
    void prepareAll(generation)
  }

  function reset(next: PreviewRenderPhase): void {
    generation = null
    phase.value = next
    renderFailure.value = null
    pages.clear()
    print.clearPieceIssues()
  }

  function setVisibleRange(range: VisibleRange | null): void {
    visible = range
    if (!generation || !range) return
    releaseFarPages(range)
    void pumpVisible(generation)
  }

  function releaseFarPages(range: VisibleRange): void {
    const kept = expandRange(range, appConfig.previewReleaseDistancePages, print.totalPages)
    for (const index of pages.keys())
      if (index < kept.start || index > kept.end) pages.delete(index)
  }

  async function pumpVisible(own: Generation): Promise<void> {
    // One loop is enough: it asks for the next page anew after each turn, so a range set in the
    // meantime is picked up without a second loop.
    if (own.isPumping) return
    own.isPumping = true
    for (let next = nextPageToRender(own); next !== undefined; next = nextPageToRender(own)) {
      pages.set(next, renderPage(own, next))
      await nextTurn()
    }
    own.isPumping = false
  }

  /** The pages in view from the top, then their neighbours. */
  function nextPageToRender(own: Generation): number | undefined {
    const range = visible
    if (own !== generation || !range) return undefined
    return [0, appConfig.previewRenderNeighborPages]
      .flatMap((by) => pagesIn(expandRange(range, by, own.known.length)))
      .find((index) => !pages.has(index))
  }

  async function prepareAll(own: Generation): Promise<void> {
    const { pages: ranges, totalPieces: total } = own.plan.pagination
    print.setPreparation({ state: 'running', done: 0, total })
    for (const [pageIndex, { endIndexExclusive }] of ranges.entries()) {
      // A page already drawn for the view has its problems recorded and is not rendered again, but
      // it still counts as progress.
      if (!own.known[pageIndex]) renderPage(own, pageIndex)
      print.setPreparation({ state: 'running', done: endIndexExclusive, total })
      await nextTurn()
      // Tested right after the wait: a stale pass that went on would overwrite the progress of its
      // successor or the cancelled state.
      if (own !== generation) return
    }
    print.setPreparation({ state: 'done', done: total, total })
  }

  function renderPage({ plan, known }: Generation, pageIndex: number): RenderedPreviewPage {
    const { startIndex = 0, endIndexExclusive = 0 } = plan.pagination.pages[pageIndex] ?? {}
    const pieces = plan.pagination.pieces.slice(startIndex, endIndexExclusive)
    const slots = pieces.map((piece, slotIndex) => {
      const pieceIndex = startIndex + slotIndex
      const { rowId } = piece
      // The piece's rowIndex points into the layout, not the sheet; slotAt splits it into the
      // source row and the template.
      const { sourceIndex, templateIndex } = slotAt(plan.layout, piece.rowIndex)
      const rendered = tryRender(plan, piece)
      const { html = '', issues = [] } = rendered ?? {}
      const rowNumber = plan.source.rowNumbers[sourceIndex] ?? rowNumberOf(sourceIndex)
      // A page that was released and scrolled back to is rendered anew; without this test its
      // problems would be recorded again.
      if (!known[pageIndex])
        print.recordPieceIssues({ pieceIndex, pageIndex, rowId, rowNumber, issues })
      const requiredMissing = plan.requiredMissing[templateIndex]?.has(rowId) ?? false
      const hasIssue = !rendered || issues.length > 0 || requiredMissing
      return { pieceIndex, slotIndex, html, hasIssue, requiredMissing }
    })
    known[pageIndex] = 1
    return { pageIndex, slots }
  }

  /** One label that cannot be drawn must not take the other pages with it. */
  function tryRender(plan: PreviewPlan, piece: PrintPiece): LabelRenderResult | null {
    renderCalls += 1
    try {
      return renderPiece(plan, piece, barcodeCache)
    } catch (error) {
      // Only the first failure is kept and logged. Later ones still give an empty slot that is
      // marked as having an issue.
      if (renderFailure.value !== null) return null
      renderFailure.value = error instanceof UnprintableRowError ? error.message : unexpectedError
      writeLog('error', '预览标签绘制失败', error)
      return null
    }
  }

  /** Nothing is drawn again until the data changes. */
  function cancel(): void {
    const { state, done, total } = print.preparation
    if (state !== 'running') return
    // This wipes renderFailure, so the message has to be set after it. With the generation gone,
    // setVisibleRange draws nothing until a new plan calls restart.
    reset('cancelled')
    renderFailure.value = scene.preview.preparationCancelled
    barcodeCache.clear()
    print.setPreparation({ state: 'cancelled', done, total })
  }

  function dispose(): void {
    reset('idle')
    barcodeCache.clear()
  }

  return {
    pages: pages as ReadonlyMap<number, RenderedPreviewPage>,
    phase: computed(() => phase.value),
    /** Why no job may start: a label cannot be drawn, or the user wants none of them. */
    renderFailure: computed(() => renderFailure.value),
    setVisibleRange,
    cancel,
    stats: () => ({ barcodeCacheSize: barcodeCache.size, renderCalls }),
  }
}
