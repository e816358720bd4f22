import { computed, shallowRef, watch, type ComputedRef } from 'vue'
import { appConfig } from '@/config/appConfig'

/** A slow result for the latest source, which is undefined until the screen has shown that source. */
export function useAfterPaintComputed<Source, Result>(
  source: () => Source,
  compute: (value: Source) => Result,
): ComputedRef<Result | undefined> {
  const latest = shallowRef<{ readonly result: Result }>()
  watch(
    source,
    (value, _before, onCleanup) => {
      latest.value = undefined
      onCleanup(afterNextPaint(() => (latest.value = { result: compute(value) })))
    },
    { immediate: true },
  )
  return computed(() => latest.value?.result)
}

/** Settles when what the page holds now is on the screen. */
export function nextPaint(): Promise<void> {
  return new Promise((resolve) => afterNextPaint(resolve))
}

/** A window in the background paints nothing, hence the fallback. Answers how to cancel. */
function afterNextPaint(callback: () => void): () => void {
  const timers = [setTimeout(run, appConfig.previewDeferredCheckFallbackMs)]
  const frame = requestAnimationFrame(() => timers.push(setTimeout(run)))

  function cancel(): void {
    cancelAnimationFrame(frame)
    timers.forEach(clearTimeout)
  }

  function run(): void {
    cancel()
    callback()
  }

  return cancel
}
