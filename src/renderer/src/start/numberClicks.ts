const NUMBERS = 'input:is([type="number"], [inputmode="decimal"], [inputmode="numeric"])'

/** Whoever clicks into a number and types wants another one. A further click goes into its digits. */
export function selectNumbersOnClick(): void {
  let focused: Element | null = null

  function onPress({ target }: MouseEvent): void {
    focused = document.activeElement
    // What an earlier visit has left selected would pass for digits that a drag has marked.
    if (target !== focused && isNumber(target)) getSelection()?.removeAllRanges()
  }

  function onClick({ target }: MouseEvent): void {
    if (target !== focused && isNumber(target) && !getSelection()?.toString()) target.select()
  }

  window.addEventListener('mousedown', onPress, { capture: true })
  window.addEventListener('click', onClick, { capture: true })
}

function isNumber(target: EventTarget | null): target is HTMLInputElement {
  return target instanceof HTMLInputElement && target.matches(NUMBERS)
}
