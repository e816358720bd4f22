import { computed, nextTick, reactive, ref, watch, type Ref } from 'vue'
import { clamp } from '@/core/clamp'

/** No element can be much higher, and beyond it pixel positions are no longer exact. */
const MAX_DEVICE_PIXELS = 16_000_000

/**
 * Scrolls through content of any height. Where that is more than an element can have, the
 * scrollbar stands for a longer way than it has, and the content is shifted to make up for it.
 */
export function useLongScroll(
  area: Readonly<Ref<HTMLElement | null>>,
  contentHeight: () => number,
  onUserScroll: () => void,
) {
  const viewport = reactive({ width: 0, height: 0 })
  /** From the top of the content. */
  const offset = ref(0)
  const scrollTop = ref(0)
  const scrollHeight = computed(() =>
    Math.min(contentHeight(), MAX_DEVICE_PIXELS / devicePixelRatio),
  )
  const maxOffset = computed(() => Math.max(0, contentHeight() - viewport.height))
  const stretch = computed(() =>
    scrollHeight.value < contentHeight()
      ? maxOffset.value / (scrollHeight.value - viewport.height)
      : 1,
  )

  watch(
    area,
    (element, _before, onCleanup) => {
      if (!element) return
      const measure = () =>
        Object.assign(viewport, { width: element.clientWidth, height: element.clientHeight })
      const observer = new ResizeObserver(measure)
      observer.observe(element)
      onCleanup(() => observer.disconnect())
      measure()
    },
    { flush: 'post' },
  )

  function onScroll(): void {
    // The event also follows `scrollTo`, which knows the place more exactly.
    if (!area.value || area.value.scrollTop === scrollTop.value) return
    scrollTop.value = area.value.scrollTop
    offset.value = scrollTop.value * stretch.value
    onUserScroll()
  }

  /** The element follows once the content has its new height. */
  async function scrollTo(target: number): Promise<void> {
    offset.value = clamp(target, 0, maxOffset.value)
    scrollTop.value = offset.value / stretch.value
    await nextTick()
    if (!area.value) return
    area.value.scrollTop = scrollTop.value
    scrollTop.value = area.value.scrollTop
  }

  return {
    viewport,
    scrollHeight,
    offset: computed(() => offset.value),
    /** Added to a place in the content, it gives the place in the element. */
    shift: computed(() => (stretch.value === 1 ? 0 : Math.round(scrollTop.value - offset.value))),
    isAtBottom: () => offset.value >= maxOffset.value - stretch.value,
    onScroll,
    scrollTo,
  }
}
