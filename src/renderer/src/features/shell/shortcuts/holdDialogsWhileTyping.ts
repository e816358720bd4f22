import { onScopeDispose, ref } from 'vue'
import { holdDialogsWhile } from '@/controls/dialogTurns'
import { useActivityStore } from '@/stores/ui/activityStore'

/** From one number to the next, and from one scanned garment to the next. */
const PAUSE_MS = 5000

/**
 * Whoever types or scans has his eyes elsewhere. A dialog would take the next numbers, and those behind
 * them would stand in wrong rows.
 */
export function holdDialogsWhileTyping(): void {
  const activity = useActivityStore()
  const isTyping = ref(false)
  let pause: ReturnType<typeof setTimeout> | undefined

  function onInput(event: Event): void {
    // Whoever ticks something looks at it.
    if (!(event instanceof InputEvent)) return
    clearTimeout(pause)
    isTyping.value = true
    pause = setTimeout(end, PAUSE_MS)
  }

  function end(): void {
    clearTimeout(pause)
    isTyping.value = false
  }

  /** Whoever gives a command, such as a save, waits for what it says. */
  function onKeydown({ ctrlKey, metaKey, altKey }: KeyboardEvent): void {
    if ((ctrlKey || metaKey) && !altKey) end()
  }

  holdDialogsWhile(() => isTyping.value || activity.hasOpenEdit())
  window.addEventListener('input', onInput, { capture: true })
  // The mouse needs eyes on the screen.
  window.addEventListener('mousedown', end, { capture: true })
  window.addEventListener('keydown', onKeydown, { capture: true })
  onScopeDispose(() => {
    window.removeEventListener('input', onInput, { capture: true })
    window.removeEventListener('mousedown', end, { capture: true })
    window.removeEventListener('keydown', onKeydown, { capture: true })
    clearTimeout(pause)
  })
}
