/*
 * Keeps a small picture of the current label and exposes it as a read-only frame. Changes to the
 * watched stores start a delayed refresh, which loads the label tools if needed, builds a frame
 * from the state at that moment and replaces the old one whole. Nothing is drawn on creation: the
 * frame stays 'no-data' until a watched value changes or the caller runs refresh.
 */
import { computed, onScopeDispose, shallowRef, watch } from 'vue'
import { appConfig } from '@/config/appConfig'
import type { LabelElement } from '@/core/document/records'
import { BarcodeCache } from '@/core/rendering/barcodes/barcodeCache'
import { renderLabel } from '@/core/rendering/labelRenderer'
import { areLabelToolsLoaded, loadLabelTools } from '@/core/rendering/labelTools'
import { renderRefusalOf } from '@/core/rendering/renderRefusal'
import type { LabelBitmap, LabelRenderInput, LabelRenderResult } from '@/core/rendering/types'
import { writeLog } from '@/stores/pageLog'
import { useLiveRow } from '@/stores/print/liveRow'
import { useProjectStore } from '@/stores/project/projectStore'
import { useTemplateStore } from '@/stores/template/templateStore'
import { elementsForPlaceholder } from './previewElements'

interface MiniFrame extends LabelRenderResult {
  readonly state: 'no-data' | 'blank-template' | 'placeholder' | 'ready'
  readonly rowIndex: number
  /** Why the paper is empty. */
  readonly refusal?: string
}

const NO_LABEL: LabelRenderResult = { html: '', issues: [] }
const MEASURE_NAME = 'mini-preview-render'

/** The label of the row that the user is in, drawn anew shortly after the last change. */
export function useMiniRender() {
  const project = useProjectStore()
  const live = useLiveRow()
  const templates = useTemplateStore()
  const frame = shallowRef<MiniFrame>({ state: 'no-data', ...NO_LABEL, rowIndex: 0 })
  const barcodeCache = new BarcodeCache<LabelBitmap>()
  let timer: ReturnType<typeof setTimeout> | undefined
  let renderCalls = 0
  let lastRenderMs = 0

  async function refresh(): Promise<void> {
    // A direct call also drops the pending delayed one, which would draw the same label twice.
    clearTimeout(timer)
    try {
      if (elementsNow().length > 0 && !areLabelToolsLoaded()) {
        // The caption names the row already while its label waits.
        frame.value = frameOf(elementsNow())
        await loadLabelTools()
      }
      // Timing starts after the tools are loaded, so lastRenderMs leaves out that wait. The
      // elements are read again, as they may have changed meanwhile.
      const start = performance.now()
      frame.value = frameOf(elementsNow())
      performance.clearMeasures(MEASURE_NAME)
      lastRenderMs = performance.measure(MEASURE_NAME, { start }).duration
    } catch (error) {
      // The last label stays, under the number of its own row.
      writeLog('warn', '迷你预览渲染失败', error)
    }
  }

  function elementsNow(): readonly LabelElement[] {
    return templates.activeTemplate?.elements ?? []
  }

  function frameOf(elements: readonly LabelElement[]): MiniFrame {
    // A negative index means that no row is chosen: -1 gives rowIndex 0 and, if the template has
    // elements, the state 'placeholder'.
    const rowIndex = Math.max(0, live.rowIndex)
    if (elements.length === 0) return { state: 'blank-template', ...NO_LABEL, rowIndex }
    const { content } = live
    if (live.rowIndex >= 0) return { state: 'ready', ...render({ ...content, elements }), rowIndex }
    const placeholders = { ...content, elements: elementsForPlaceholder(elements), columns: [] }
    return { state: 'placeholder', ...render(placeholders), rowIndex }
  }

  function render(input: Omit<LabelRenderInput, 'label'>) {
    // Until the tools are loaded the frame keeps its state and row but has empty html, and
    // renderCalls doesn't rise.
    if (!areLabelToolsLoaded()) return NO_LABEL
    renderCalls += 1
    try {
      return renderLabel({ ...input, label: project.label, barcodeCache })
    } catch (error) {
      const refusal = renderRefusalOf(error)
      // Only a recognised refusal becomes part of the frame; other errors go on to refresh, which
      // logs them and keeps the last frame.
      if (refusal === null) throw error
      return { ...NO_LABEL, refusal }
    }
  }

  // All of these are replaced, never changed in place.
  watch(
    [
      () => live.content,
      () => templates.activeTemplate,
      () => project.label,
      () => project.loadGeneration,
    ],
    () => {
      // Each change restarts the wait, so a quick run of changes ends in one refresh.
      clearTimeout(timer)
      timer = setTimeout(refresh, appConfig.miniPreviewRefreshMs)
    },
  )
  // The cache is emptied before the delayed refresh draws with it.
  watch(
    () => project.loadGeneration,
    () => barcodeCache.clear(),
  )
  onScopeDispose(() => clearTimeout(timer))

  return {
    frame: computed(() => frame.value),
    refresh,
    stats: () => ({ renderCalls, lastRenderMs, barcodeCache: barcodeCache.stats }),
  }
}
