import { computed, onMounted, onScopeDispose, shallowRef, watch, type ShallowRef } from 'vue'
import {
  buildColumnLayout,
  buildRowLayout,
  COLUMN_HEADER_HEIGHT,
  getVisibleRange,
  type VisibleRange,
} from '@/core/sheet/gridGeometry'
import type { SheetStore } from '@/stores/sheet/sheetStore'
import type { ScrollOffsets } from './useGridRegions'

export type GridView = ReturnType<typeof useGridView>

interface ViewElements {
  readonly root: Readonly<ShallowRef<HTMLElement | null>>
  readonly scroller: () => HTMLElement | null | undefined
}

/** The body draws its cells in the frame that scrolls them: spare ones would never be seen. */
const NO_BUFFER = 0
const START: ScrollOffsets = { scrollTop: 0, scrollLeft: 0 }

/** How large the grid is on the screen, where it is scrolled to, and which cells that shows. */
export function useGridView(
  { root, scroller }: ViewElements,
  sheet: SheetStore,
  shownRowCount: () => number,
) {
  const viewport = shallowRef({ width: 0, height: 0 })
  const scrollBars = shallowRef({ width: 0, height: 0 })
  const scrollOffsets = shallowRef(START)

  const columnLayout = computed(() =>
    buildColumnLayout(sheet.columns, viewport.value.width, sheet.frozenColumnCount),
  )
  const rowLayout = computed(() =>
    buildRowLayout(shownRowCount(), viewport.value.height, sheet.frozenHeader),
  )
  // The same record until other cells come into view: then a scroll only moves what is drawn.
  const visibleRange = computed<VisibleRange>((known) => {
    const { scrollTop, scrollLeft } = scrollOffsets.value
    const { width, height } = viewport.value
    const { value: columns } = columnLayout
    const { value: rows } = rowLayout
    const range = getVisibleRange(scrollTop, scrollLeft, width, height, columns, rows, NO_BUFFER)
    return known && isSameRange(known, range) ? known : range
  })

  function measureRoot(): void {
    if (!root.value) return
    const { clientWidth, clientHeight } = root.value
    viewport.value = {
      width: clientWidth,
      height: Math.max(0, clientHeight - COLUMN_HEADER_HEIGHT),
    }
  }

  /** The body may have been scrolled back because its content got smaller. */
  function measureBody(): void {
    const body = scroller()
    if (!body) return
    const { offsetWidth, clientWidth, offsetHeight, clientHeight, scrollTop, scrollLeft } = body
    scrollBars.value = { width: offsetWidth - clientWidth, height: offsetHeight - clientHeight }
    scrollOffsets.value = { scrollTop, scrollLeft }
  }

  const observer = new ResizeObserver(measureRoot)
  onMounted(() => {
    measureRoot()
    if (root.value) observer.observe(root.value)
  })
  onScopeDispose(() => observer.disconnect())
  watch(
    [viewport, () => columnLayout.value.totalWidth, () => rowLayout.value.totalHeight],
    measureBody,
    { flush: 'post' },
  )

  return {
    viewport: computed(() => viewport.value),
    scrollBars: computed(() => scrollBars.value),
    scrollOffsets: computed(() => scrollOffsets.value),
    columnLayout,
    rowLayout,
    visibleRange,
    scrollTo: (offsets: ScrollOffsets) => (scrollOffsets.value = offsets),
    scrollToStart: () => (scrollOffsets.value = START),
    /** Measures at once, without waiting for the scroll event. */
    followBody: measureBody,
  }
}

function isSameRange(a: VisibleRange, b: VisibleRange): boolean {
  return (
    a.startRowIndex === b.startRowIndex &&
    a.endRowIndex === b.endRowIndex &&
    a.startColIndex === b.startColIndex &&
    a.endColIndex === b.endColIndex &&
    a.offsetX === b.offsetX
  )
}
