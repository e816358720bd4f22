/*
 * Drives useFileDrags with real drag events that are sent to the body and bubble up to its
 * listeners on the document. Each test mounts a fresh component around it and reads the drag state
 * after each step. Imported names and refusals go into one list, so an empty list means that
 * neither callback ran.
 */
import { expect, it } from 'vitest'
import { defineComponent } from 'vue'
import { mountComponent } from '@/testing/mountComponent'
import { useFileDrags } from './useFileDrags'

function openWindow() {
  const imported: string[] = []
  const state = { isBlocked: false }
  // Setup replaces this with the composable's ref, so shownState has to read the variable when it
  // is called.
  let shown = { value: 'none' }
  mountComponent(
    defineComponent(() => {
      shown = useFileDrags({
        isBlocked: () => state.isBlocked,
        isImportable: (name) => name.endsWith('.xlsx'),
        importFile: ({ name }) => imported.push(name),
        refuseFiles: () => imported.push('refused'),
      })
      return () => null
    }),
  )
  function drag(type: string, ...names: string[]): DragEvent {
    const dataTransfer = new DataTransfer()
    names.forEach((name) => dataTransfer.items.add(new File([], name)))
    // Without bubbling the document would not hear the event, and only a cancelable one can report
    // defaultPrevented.
    const event = new DragEvent(type, { dataTransfer, bubbles: true, cancelable: true })
    document.body.dispatchEvent(event)
    return event
  }
  return { drag, imported, state, shownState: () => shown.value }
}

it('imports the first sheet file that is dropped', () => {
  const { drag, imported, shownState } = openWindow()
  drag('dragenter', 'a.xlsx', 'b.xlsx')
  // Crossing an element inside the window.
  drag('dragenter', 'a.xlsx', 'b.xlsx')
  drag('dragleave', 'a.xlsx', 'b.xlsx')
  // Two enters and one leave make a depth of 1, so the drag still counts as inside.
  expect(shownState()).toBe('valid')
  drag('drop', 'a.xlsx', 'b.xlsx')
  expect([shownState(), ...imported]).toEqual(['none', 'a.xlsx'])
})

it('refuses a drag with any other file in it', () => {
  const { drag, imported, shownState } = openWindow()
  drag('dragenter', 'a.xlsx', 'notes.txt')
  expect(shownState()).toBe('invalid')
  drag('drop', 'a.xlsx', 'notes.txt')
  // A drag already shown as invalid ends without a refusal.
  expect(imported).toEqual([])
})

it('says so when a file turns out on the drop to be no sheet file', () => {
  const { drag, imported } = openWindow()
  // A file without a name passes as valid, so the name is first judged on the drop.
  drag('dragenter', '')
  drag('drop', 'notes.txt')
  expect(imported).toEqual(['refused'])
})

it('takes no files while something else comes first', () => {
  const { drag, imported, state, shownState } = openWindow()
  state.isBlocked = true
  drag('dragenter', 'a.xlsx')
  expect([shownState(), drag('dragover', 'a.xlsx').defaultPrevented]).toEqual(['none', false])
  drag('drop', 'a.xlsx')
  expect(imported).toEqual([])
})
