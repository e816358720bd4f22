const MOUSE_EVENTS = ['mousedown', 'mouseup', 'click', 'dblclick'] as const

/**
 * For whatever leaves from under the pointer: a double click whose first half closed it must not
 * press what lies below with the second. The next click counts again, and so does any key.
 */
export function endClickSeries(): void {
  for (const type of MOUSE_EVENTS) window.addEventListener(type, hold, { capture: true })
}

function hold(event: MouseEvent): void {
  if (event.detail === 0) return
  if (event.type === 'mousedown' && event.detail === 1) {
    for (const type of MOUSE_EVENTS) window.removeEventListener(type, hold, { capture: true })
    return
  }
  event.preventDefault()
  event.stopImmediatePropagation()
}
