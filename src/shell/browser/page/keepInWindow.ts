/** Forward is the next. */
const BACK_BUTTON = 3

/**
 * The browser offers to leave, duplicate or replace a page in ways that a program's window has
 * not. What still gets past this, the shell refuses or closes.
 */
export function keepInWindow() {
  // Makes the browser ask before the window closes: the shell answers in the user's place.
  window.addEventListener('beforeunload', (event) => event.preventDefault())
  window.open = () => null
  for (const click of ['click', 'auxclick'] as const) {
    window.addEventListener(click, stopNewWindow, { capture: true })
  }
  // A page that zooms its own drawing sees the event all the same.
  window.addEventListener('wheel', stopBrowserZoom, { capture: true, passive: false })
  window.addEventListener('mouseup', stopHistoryButtons, { capture: true })
  window.addEventListener('dragover', refuseDrop)
  window.addEventListener('drop', refuseDrop)
}

function stopNewWindow(event: MouseEvent) {
  const link = event.composedPath().find((target) => target instanceof HTMLAnchorElement)
  if (!link) return
  const hasModifier = event.ctrlKey || event.metaKey || event.shiftKey || event.button === 1
  if (hasModifier || (link.target && link.target !== '_self')) event.preventDefault()
}

function stopBrowserZoom(event: WheelEvent) {
  if (event.ctrlKey) event.preventDefault()
}

function stopHistoryButtons(event: MouseEvent) {
  if (event.button >= BACK_BUTTON) event.preventDefault()
}

/** A file or a link that no part of the page takes would be opened in its place. */
function refuseDrop(event: DragEvent) {
  const { dataTransfer, target } = event
  if (event.defaultPrevented || !dataTransfer) return
  const isField = target instanceof Element && target.matches(':read-write')
  if (isField && !dataTransfer.types.includes('Files')) return
  event.preventDefault()
  dataTransfer.dropEffect = 'none'
}
