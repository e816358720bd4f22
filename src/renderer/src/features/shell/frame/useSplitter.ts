/*
 * Keeps the height of the upper pane between what the user chose and what the window allows. A
 * resize observer measures the content, the upper limit follows from that, and the height shown is
 * the stored one cut to the limit. Dragging writes to the UI store, and the new height comes back
 * through the computed value.
 */
import { computed, onBeforeUnmount, onMounted, ref, type ShallowRef } from 'vue'
import { appConfig } from '@/config/appConfig'
import { shell } from '@/config/designTokens'
import { useUiStore } from '@/stores/ui/uiStore'

type ElementRef = Readonly<ShallowRef<HTMLElement | null>>

/** Height of the pane above the sheet: as the user dragged it, within the room that there is. */
export function useSplitter(content: ElementRef, upperPane: ElementRef) {
  const ui = useUiStore()
  /** Unknown until the content has been laid out. */
  const contentHeight = ref(Infinity)
  // Set only during a drag; calling it removes the window listeners.
  let endDrag: (() => void) | null = null

  const highest = computed(() => {
    const room = contentHeight.value - shell.size.splitterH - appConfig.sheetPaneMinHeight
    // In a low window the minimum wins over the room, so the limit never falls below it.
    return Math.max(ui.upperMinHeight, room)
  })
  // The cut is not written back, so the stored height returns when the window grows again.
  const upperHeight = computed(() => Math.min(ui.upperHeight, highest.value))

  const observer = new ResizeObserver(([entry]) => {
    if (entry) contentHeight.value = entry.contentRect.height
  })
  onMounted(() => {
    if (content.value) observer.observe(content.value)
  })
  onBeforeUnmount(() => {
    observer.disconnect()
    endDrag?.()
  })

  function handleSplitterMouseDown(press: MouseEvent): void {
    if (press.button !== 0) return
    press.preventDefault()
    // A release that never reached the window would leave the earlier drag running beside this
    // one.
    endDrag?.()
    // Its content may need more than that.
    const startHeight = upperPane.value?.offsetHeight ?? upperHeight.value
    const move = ({ clientY }: MouseEvent) =>
      ui.setUpperHeight(Math.min(highest.value, startHeight + clientY - press.clientY))
    const end = () => {
      window.removeEventListener('mousemove', move)
      window.removeEventListener('mouseup', end)
      endDrag = null
    }
    window.addEventListener('mousemove', move)
    window.addEventListener('mouseup', end)
    endDrag = end
  }

  return { upperHeight, handleSplitterMouseDown }
}
