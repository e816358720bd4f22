/**
 * Each page reports its own focus, in any order. The loss of one window always comes before the
 * gain of the next.
 */
export function createFocusOrder<Window>(report: {
  lost: (window: Window) => void
  gained: (window: Window) => void
}) {
  let focused: Window | null = null

  return (window: Window, hasFocus: boolean) => {
    if (hasFocus === (window === focused)) return
    const previous = focused
    focused = hasFocus ? window : null
    if (previous) report.lost(previous)
    if (focused) report.gained(focused)
  }
}
