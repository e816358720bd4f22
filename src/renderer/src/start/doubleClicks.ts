const MOUSE_EVENTS = ['mousedown', 'mouseup', 'click', 'dblclick'] as const

/** A hurried hand slips between its presses, and the system takes them for two clicks. */
const SLIP_PX = 6
const SLIP_MS = 500

/** One more click would take back what the first has opened or ticked, or do it again. */
const ONE_CLICK = '[aria-haspopup], [aria-expanded], [role="option"], [data-one-click]'

/**
 * What a click opens or uncovers comes to lie under the resting pointer. So of a double click, the
 * later ones count only on the control on which it began, and there while it says the same.
 */
export function keepDoubleClicksOnTheirControl(): void {
  let begunOn: Element | null = null
  let begunAs = ''
  let counts = true
  let lastPress: MouseEvent | null = null

  function judge(event: MouseEvent): void {
    if (event.type === 'mousedown') {
      const control = controlOf(event)
      // Whoever has hit only what surrounds the control tries again.
      const hasMissed = control !== begunOn && (!begunOn || begunOn.contains(control))
      const isRepeated = event.detail > 1 || (!hasMissed && hasSlipped(lastPress, event))
      lastPress = event
      if (!isRepeated) [begunOn, begunAs] = [control, wordsOn(control)]
      const isSame = control === begunOn && wordsOn(control) === begunAs
      counts = !isRepeated || (isSame && !control?.matches(ONE_CLICK))
    }
    // Keys click as well, without a press.
    if (counts || event.detail === 0) return
    event.preventDefault()
    event.stopImmediatePropagation()
  }
  // On a grey button no other event begins a press, which is a click all the same once that turns live.
  window.addEventListener('pointerdown', () => (counts = false), { capture: true })
  for (const type of MOUSE_EVENTS) window.addEventListener(type, judge, { capture: true })
}

/** "Next" may have turned into "Publish". */
function wordsOn(control: Element | null): string {
  return control instanceof HTMLButtonElement ? control.textContent : ''
}

function hasSlipped(last: MouseEvent | null, press: MouseEvent): boolean {
  if (last?.button !== press.button || press.timeStamp - last.timeStamp > SLIP_MS) return false
  const px = Math.hypot(press.clientX - last.clientX, press.clientY - last.clientY)
  return px > 0 && px <= SLIP_PX
}

/** Whatever takes the keyboard; cells and elements belong to their grid and canvas. */
function controlOf({ target }: Event): Element | null {
  return target instanceof Element
    ? target.closest(`button, input, textarea, label, [tabindex], ${ONE_CLICK}`)
    : null
}
