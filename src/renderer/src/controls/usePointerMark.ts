import { ref } from 'vue'

/** For an open list, in which one entry is marked, whichever was used last: mouse, wheel or keys. */
export function usePointerMark() {
  /** The list then passes under a resting pointer, which is to mark nothing. */
  const isScrolledByKeys = ref(false)

  /** Whether the entry that the pointer has reached is to be marked. */
  function marks({ type }: MouseEvent): boolean {
    if (type === 'mousemove') isScrolledByKeys.value = false
    return !isScrolledByKeys.value
  }

  return { isScrolledByKeys, marks }
}
