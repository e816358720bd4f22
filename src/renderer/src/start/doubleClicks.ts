const MOUSE_EVENTS = ['mousedown', 'mouseup', 'click', 'dblclick'] as const

/** A hurried hand slips between its presses, and the system takes them for two clicks. */
const SLIP_PX = 6
const SLIP_MS = 500

/** One more click would take back what the first has opened or ticked, or do it again. */
const ONE_CLICK = '[aria-expanded="true"], [role="option"], [data-one-click]'
/** What a double click opens to type in: one more click beside it places the cursor. */
const OPEN_TEXT = '[data-role="cell-editor"], [data-role="text-editor"] textarea'
/** Whatever takes the keyboard; cells and elements belong to their grid and canvas. */
const CONTROLS = `button, input, textarea, label, [tabindex], [aria-expanded], ${ONE_CLICK}`

/**
 * What a click opens or uncovers comes to lie under the resting pointer. So of a double click, the
 * later ones count only on the control on which it began, and there while it says the same.
 */
export function keepDoubleClicksOnTheirControl(): void {
  let last: MouseEvent | null = null
  let begunOn: Element | null = null
  /** What could be pressed there, with its words: "next" may have turned into "publish". */
  let around = new Map<Element | null, string>()
  let counts = true
  let isOnGrey = false

  function judge(press: MouseEvent): void {
    const control = controlOf(press)
    const isSame = control === begunOn
    const isUnchanged = around.get(control) === wordsOn(control)
    const px = pxBeside(last, press)
    // At the very same place the system counts. Another control that was there already is meant.
    const isMeant = (isUnchanged && !isSame) || control?.matches(OPEN_TEXT)
    const isSlip = px <= SLIP_PX && (px > 0 || isOnGrey) && !isMeant
    const isRepeated = press.detail > 1 || isSlip
    const isOnceMore = isSame && isUnchanged && !isOnGrey && !control?.matches(ONE_CLICK)
    counts = !isRepeated || isOnceMore
    if (isOnGrey) return
    if (isRepeated) last = press
    else begin(press)
  }

  function begin(click: MouseEvent): void {
    last = click
    begunOn = controlOf(click)
    around = controlsAround(click).set(begunOn, wordsOn(begunOn))
  }

  function holdBack(event: MouseEvent): void {
    // Keys click as well, without a press.
    if (event.detail === 0) return
    if (event.type === 'mousedown') judge(event)
    if (!counts) {
      event.preventDefault()
      event.stopImmediatePropagation()
    } else if (isOnGrey && event.type === 'click') begin(event)
  }
  // On a grey button no other event begins a press, which is a click all the same once that turns live.
  function judgeGrey(press: PointerEvent): void {
    isOnGrey = controlOf(press)?.matches(':disabled') === true
    if (isOnGrey) judge(press)
  }
  window.addEventListener('pointerdown', judgeGrey, { capture: true })
  for (const type of MOUSE_EVENTS) window.addEventListener(type, holdBack, { capture: true })
}

/** Infinite for a press that has nothing to do with the last one. */
function pxBeside(last: MouseEvent | null, press: MouseEvent): number {
  const isLate = !last || press.timeStamp - last.timeStamp > SLIP_MS
  if (isLate || press.button !== last.button) return Infinity
  return Math.hypot(press.clientX - last.clientX, press.clientY - last.clientY)
}

function controlsAround({ clientX, clientY }: MouseEvent): Map<Element | null, string> {
  const offsets = [-SLIP_PX, -SLIP_PX / 2, 0, SLIP_PX / 2, SLIP_PX]
  const places = offsets.flatMap((x) => offsets.map((y) => [clientX + x, clientY + y] as const))
  const controls = places.map(([x, y]) => controlOf({ target: document.elementFromPoint(x, y) }))
  return new Map(controls.map((control) => [control, wordsOn(control)]))
}

function wordsOn(control: Element | null): string {
  return control instanceof HTMLButtonElement ? control.textContent : ''
}

function controlOf({ target }: Pick<Event, 'target'>): Element | null {
  return target instanceof Element ? target.closest(CONTROLS) : null
}
