/**
 * The browser has one undo for all fields of a page. In a field or a cell without anything to undo it
 * would change one that the user has left, and take his next keys there.
 */
export function keepUndoInField(): void {
  window.addEventListener('beforeinput', (event) => {
    const isLeft = event.target !== document.activeElement
    if (isLeft && event.inputType.startsWith('history')) event.preventDefault()
  })
}
