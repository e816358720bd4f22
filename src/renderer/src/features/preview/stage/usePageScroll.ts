import { computed, watch, type Ref } from 'vue'
import { appConfig } from '@/config/appConfig'
import { preview } from '@/config/designTokens'
import { clamp } from '@/core/clamp'
import { mmToCssPx } from '@/core/units'
import { usePrintStore } from '@/stores/print/printStore'
import type { PreviewPlan } from '../rendering/previewPlan'
import { computeVisibleRangeByBounds, pageAtViewportTop } from '../rendering/visibleRange'
import { layOutPageList, paperAbovePages } from './pageList'
import { useLongScroll } from './useLongScroll'

const WHEEL_NOTCH_DELTA = 100

/** Where the user is in the list of pages, and how large they are shown. */
export function usePageScroll(
  area: Readonly<Ref<HTMLElement | null>>,
  plan: () => PreviewPlan | null,
) {
  const print = usePrintStore()
  const aboveMm = computed(() => paperAbovePages(plan()?.pageGeometries ?? []))
  const list = computed(() => layOutPageList(aboveMm.value, print.zoom))
  const widthPx = computed(
    () => mmToCssPx(plan()?.maxPageWidthMm ?? 0, print.zoom) + 2 * preview.pageGapPx,
  )
  const scroll = useLongScroll(area, () => list.value.heightPx, followWithCurrentPage)
  const { viewport, offset } = scroll
  const visibleRange = computed(() =>
    computeVisibleRangeByBounds(offset.value, viewport.height, list.value),
  )

  watch(plan, () => scroll.scrollTo(0))

  /** The last pages never reach the top of the view. */
  function followWithCurrentPage(): void {
    const isAtEnd = offset.value > 0 && scroll.isAtBottom()
    print.setCurrentPage(
      isAtEnd ? list.value.totalPages : pageAtViewportTop(offset.value, list.value),
    )
  }

  function navigateToPage(wanted: number): void {
    if (list.value.totalPages === 0) return
    const page = clamp(wanted, appConfig.previewInitialPage, list.value.totalPages)
    print.setCurrentPage(page)
    void scroll.scrollTo(page === 1 ? 0 : list.value.pageTop(page - 1))
  }

  /** What is at this point of the view stays there. */
  async function zoomAround(zoom: number, x: number, y: number): Promise<void> {
    const element = area.value
    if (!element) return print.setZoom(zoom)
    const gap = preview.pageGapPx
    const ratioX = (element.scrollLeft + x) / element.scrollWidth
    const ratioY = (offset.value + y - gap) / (list.value.heightPx - gap)
    print.setZoom(zoom)
    await scroll.scrollTo(Math.round(ratioY * (list.value.heightPx - gap) + gap - y))
    element.scrollLeft = ratioX * element.scrollWidth - x
    followWithCurrentPage()
  }

  function setZoom(zoom: number): void {
    void zoomAround(zoom, viewport.width / 2, offset.value > 0 ? 0 : preview.pageGapPx)
  }

  function fitWidth(): void {
    const available = viewport.width - 2 * preview.pageGapPx
    const widestMm = plan()?.maxPageWidthMm
    if (widestMm && available > 0) setZoom(available / mmToCssPx(widestMm, 1))
  }

  function onWheel(event: WheelEvent): void {
    if (!event.ctrlKey || !area.value) return
    event.preventDefault()
    const { left, top } = area.value.getBoundingClientRect()
    const factor = appConfig.previewWheelZoomFactor ** (-event.deltaY / WHEEL_NOTCH_DELTA)
    void zoomAround(print.zoom * factor, event.clientX - left, event.clientY - top)
  }

  return { scroll, list, widthPx, visibleRange, navigateToPage, setZoom, fitWidth, onWheel }
}
