import { afterNextPaint } from './afterPaint'

const MOUSE_EVENTS = ['mousedown', 'mouseup', 'click', 'dblclick'] as const

const CONTROLS = 'button, input, textarea, select, label, [tabindex="0"], [data-each-click]'
/** Fields; and cells, the canvas and what goes on step by step, which say so themselves. */
const TAKES_EACH = 'input, textarea, select, label, [data-each-click]'

/** As slow as double clicks get. The system's own series ends sooner, and the next click is a first. */
const SERIES_MS = 700
/** The press that brings a window to the front comes with the keyboard, not after it. */
const ACTIVATION_MS = 30
/** A resting hand trembles. */
const REST_PX = 4

/**
 * Many people double-click everything, and what the first click does may put another control under
 * the resting pointer. So the later clicks of a series count only for the control on which it began,
 * and what starts, stops, confirms or opens something takes the first one alone.
 */
export function judgeClickSeries(): void {
  let begunOn: Element | null | undefined
  /** A press between the two, without a move before it, goes on with the series. */
  let [from, until] = [0, SERIES_MS]
  let isHeld = false
  let isInFront = document.hasFocus()
  /** Where the pointer came over this page, be it that the window above has closed. */
  let arrival: MouseEvent | undefined

  for (const type of MOUSE_EVENTS) window.addEventListener(type, judge, { capture: true })
  window.addEventListener('mousemove', ({ timeStamp }) => timeStamp > from && (until = 0), true)
  window.addEventListener('pointerout', (out) => !out.relatedTarget && (arrival = undefined), true)
  // A busy page is told of a whole way at once.
  window.addEventListener('pointermove', (m) => (arrival ??= m.getCoalescedEvents()[0] ?? m), true)
  // A key that is held down would press the button again and again.
  window.addEventListener('keydown', (event) => {
    const control = controlOf(event)
    const isPressed = event.key === 'Enter' && control instanceof HTMLButtonElement
    if (event.repeat && isPressed && !control.matches(TAKES_EACH)) event.preventDefault()
  })
  window.addEventListener('blur', () => (isInFront = false))
  // The window above has closed, and the second click on its button comes here as a first.
  window.addEventListener('focus', ({ timeStamp }) => {
    if (isInFront) return
    isInFront = true
    begunOn = undefined
    ;[from, until] = [timeStamp, timeStamp + SERIES_MS]
  })

  function judge(event: MouseEvent): void {
    // Keys click as well.
    if (event.detail === 0) return
    if (event.type === 'mousedown') isHeld = !counts(event)
    if (!isHeld) return
    event.preventDefault()
    event.stopImmediatePropagation()
  }

  function counts(press: MouseEvent): boolean {
    const { detail, timeStamp } = press
    const control = controlOf(press)
    const isSoon = timeStamp > from + ACTIVATION_MS && timeStamp < until
    const isLater = detail > 1 || (isSoon && !hasMovedOn(press))
    isInFront = true
    if (isLater) return control === begunOn && control?.matches(TAKES_EACH) !== false
    begunOn = control
    // Until a busy page has shown what the press did, its user can only mean the same once more.
    ;[from, until] = [timeStamp, Number.POSITIVE_INFINITY]
    afterNextPaint(() => {
      if (from === timeStamp && until) until = Math.max(timeStamp + SERIES_MS, performance.now())
    })
    return true
  }

  /**
   * From the window above. A busy page may learn only after that way that it has the keyboard, and what
   * is typed next belongs into the cell that is pressed now.
   */
  function hasMovedOn({ screenX, screenY }: MouseEvent): boolean {
    if (begunOn !== undefined || !arrival) return false
    return Math.hypot(screenX - arrival.screenX, screenY - arrival.screenY) > REST_PX
  }
}

function controlOf({ target }: Event): Element | null {
  return target instanceof Element ? target.closest(CONTROLS) : null
}
