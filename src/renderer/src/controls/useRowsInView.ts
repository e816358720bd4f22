import { computed, ref, watch, type Ref } from 'vue'

/** Drawn outside the view, so that scrolling shows no gap and a key finds the next row. */
const SPARE_ROWS = 8

/** Which rows of a long list are to be drawn: all have one height, and few are in view. */
export function useRowsInView(
  list: Readonly<Ref<HTMLElement | null>>,
  rows: () => { readonly count: number; readonly heightPx: number },
) {
  const scrolledPx = ref(0)
  const drawn = computed(() => {
    const { count, heightPx } = rows()
    const length = Math.ceil(window.innerHeight / heightPx) + 2 * SPARE_ROWS
    const scrolledRows = Math.floor(scrolledPx.value / heightPx)
    const from = Math.max(0, Math.min(scrolledRows - SPARE_ROWS, count - length))
    return { from, to: Math.min(count, from + length) }
  })

  function followScroll(): void {
    scrolledPx.value = list.value?.scrollTop ?? 0
  }
  watch(list, followScroll)

  return { drawn, followScroll }
}
