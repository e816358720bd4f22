import { onScopeDispose, ref, shallowRef, type Ref, type ShallowRef } from 'vue'

/** The two popups that rise out of the cloud's entry in the status bar. */
export function useStatusPopups(entry: Readonly<ShallowRef<HTMLElement | null>>) {
  const isMenuOpen = ref(false)
  const areDetailsOpen = ref(false)
  /** Fixed, because the status bar cuts off whatever sticks out of it. */
  const position = shallowRef({ position: 'fixed', right: '0', bottom: '0' })

  function toggle(isOpen: Ref<boolean>): void {
    isOpen.value = !isOpen.value
    if (!isOpen.value || !entry.value) return
    const { right, top } = entry.value.getBoundingClientRect()
    position.value = {
      ...position.value,
      right: `${Math.max(0, window.innerWidth - right)}px`,
      bottom: `${Math.max(0, window.innerHeight - top)}px`,
    }
  }

  function closeMenuOnPressOutside(event: Event): void {
    if (entry.value && !event.composedPath().includes(entry.value)) isMenuOpen.value = false
  }

  function closeBoth(): void {
    isMenuOpen.value = false
    areDetailsOpen.value = false
  }

  document.addEventListener('pointerdown', closeMenuOnPressOutside, true)
  window.addEventListener('resize', closeBoth)
  onScopeDispose(() => {
    document.removeEventListener('pointerdown', closeMenuOnPressOutside, true)
    window.removeEventListener('resize', closeBoth)
  })

  return {
    isMenuOpen,
    areDetailsOpen,
    position,
    toggleMenu: () => toggle(isMenuOpen),
    toggleDetails: () => toggle(areDetailsOpen),
  }
}
