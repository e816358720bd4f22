import { ref, watchEffect, type Ref } from 'vue'

/** Screen pixels for each CSS pixel: another number once the window is on another screen. */
export function usePixelRatio(): Readonly<Ref<number>> {
  const ratio = ref(currentRatio())
  watchEffect((onCleanup) => {
    const query = matchMedia(`(resolution: ${ratio.value}dppx)`)
    const update = () => (ratio.value = currentRatio())
    query.addEventListener('change', update)
    onCleanup(() => query.removeEventListener('change', update))
  })
  return ratio
}

function currentRatio(): number {
  return window.devicePixelRatio || 1
}
