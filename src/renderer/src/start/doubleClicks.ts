const MOUSE_EVENTS = ['mousedown', 'mouseup', 'click', 'dblclick'] as const

/**
 * What a click opens or uncovers comes to lie under the resting pointer. So of a double click, the
 * later ones count only on the control on which it began.
 */
export function keepDoubleClicksOnTheirControl(): void {
  let begunOn: Element | null = null
  let counts = true

  function judge(event: MouseEvent): void {
    if (event.type === 'mousedown') {
      const control = controlOf(event)
      if (event.detail === 1) begunOn = control
      counts = control === begunOn
    }
    // Keys click as well, without a press.
    if (counts || event.detail === 0) return
    event.preventDefault()
    event.stopImmediatePropagation()
  }
  for (const type of MOUSE_EVENTS) window.addEventListener(type, judge, { capture: true })
}

/** Whatever takes the keyboard; cells and elements belong to their grid and canvas. */
function controlOf({ target }: Event): Element | null {
  return target instanceof Element
    ? target.closest('button, input, textarea, label, [tabindex]')
    : null
}
