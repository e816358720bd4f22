/*
 * Drives the inline text editor in a real browser, with mouse and keyboard, and checks what
 * reaches the template. Most cases open the editor on a text that reads Size, type, end the
 * editing in some way, and then compare the stored texts, the number of undo steps and whether an
 * editor is still there. Others cover a text that was just placed, and elements whose content must
 * not be typed over.
 */
import { expect, it } from 'vitest'
import { userEvent } from 'vitest/browser'
import { nextTick } from 'vue'
import { useActivityStore } from '@/stores/ui/activityStore'
import { compose, typeChinese } from '@/testing/inputMethod'
import { byRole } from '@/testing/mountComponent'
import { boundTo, elementOf, PASSWORD_LOCK } from '../testing/elements'
import { at, centreOf, count, mouse, openDesigner } from '../testing/openDesigner'

type Designer = Awaited<ReturnType<typeof openDesigner>>

async function openEditor(): Promise<Designer> {
  const designer = await openDesigner([elementOf('Size', 'text', [10, 10, 30, 8])])
  // The point lies inside the element, which reaches from 10 to 40 across and from 10 to 18 down.
  await mouse.doubleClick(at(15, 14))
  return designer
}

const keys = (typed: string) => () => userEvent.keyboard(typed)
/**
 * An element with a source that is not static yields false here, so it cannot pass for a text.
 */
const textsOf = ({ stored }: Designer) =>
  stored().map(({ source }) => source.mode === 'static' && source.value)

// Each end returns its promise, if it has one, so that the test can wait for it before it looks at
// the store.
it.each([
  { name: 'Ctrl+Enter', end: keys('{Control>}{Enter}{/Control}') },
  { name: 'Tab', end: keys('{Tab}') },
  { name: 'a press on the paper', end: () => mouse.click(at(70, 70)) },
  { name: 'the opening of another project', end: () => useActivityStore().finishEdit() },
  { name: 'a switch of the mode', end: ({ ui }: Designer) => ui.setMode('control') },
])('writes the text as one step at $name', async ({ end }) => {
  const designer = await openEditor()
  await userEvent.keyboard(' M{Enter}')
  await typeChinese('hei', '黑')
  await end(designer)
  await nextTick()
  // Typing goes on behind Size, so the parts join to one text of two lines, and all of it is a
  // single undo step.
  expect([textsOf(designer), designer.undoSteps()]).toEqual([['Size M\n黑'], 1])
  expect(count('text-editor')).toBe(0)
})

it.each([
  { name: 'a click', draw: () => mouse.click(at(40, 40)) },
  { name: 'a frame', draw: () => mouse.drag(at(40, 40), at(70, 50)) },
])('selects a text that is placed by $name, and Delete takes it away', async ({ draw }) => {
  const designer = await openDesigner([])
  // The press on the empty paper comes first, so that the key t reaches the designer as a
  // shortcut.
  await mouse.click(at(90, 70))
  await userEvent.keyboard('t')
  await draw()
  expect([textsOf(designer), count('text-editor')]).toEqual([['文本'], 0])
  await userEvent.keyboard('{Delete}')
  expect(designer.stored()).toEqual([])
})

it('writes nothing after Escape or without a change, and hands the keys back', async () => {
  const designer = await openEditor()
  // Escape drops xyz and closes the editor, and F2 can open it again only if the keys are back
  // with the designer.
  await userEvent.keyboard('xyz{Escape}{F2}')
  expect([count('text-editor'), count('selection-frame')]).toEqual([1, 0])
  await userEvent.keyboard('{Tab}')
  expect(designer.undoSteps()).toBe(0)
  // With the editor closed by Tab, Delete removes the element and not a character.
  await userEvent.keyboard('{Delete}')
  expect(designer.stored()).toEqual([])
})

// Both calls store SizeX at once and leave the editor open. They differ in what Escape goes back
// to: SizeX after saveEdit, but the old Size after handOverEdit.
it.each([
  { write: 'saveEdit', keys: 'L{Tab}', ended: 'SizeXL' },
  { write: 'saveEdit', keys: 'L{Escape}', ended: 'SizeX' },
  { write: 'handOverEdit', keys: 'L{Tab}', ended: 'SizeXL' },
  { write: 'handOverEdit', keys: '{Escape}', ended: 'Size' },
] as const)(
  'writes the beginning of a text at $write, and takes $keys behind it',
  async ({ write, keys: typed, ended }) => {
    const designer = await openEditor()
    await userEvent.keyboard('X')
    useActivityStore()[write]()
    expect(textsOf(designer)).toEqual(['SizeX'])
    await userEvent.keyboard(typed)
    expect(textsOf(designer)).toEqual([ended])
  },
)

it('leaves Escape to an input method that is composing', async () => {
  await openEditor()
  await compose('hei')
  document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' }))
  await nextTick()
  // The editor is still open, so this Escape was not taken as the end of the editing.
  expect(count('text-editor')).toBe(1)
})

it('lets the focus go where the user clicks', async () => {
  const designer = await openEditor()
  const field = designer.host.appendChild(document.createElement('input'))
  await userEvent.keyboard('!')
  await userEvent.click(field)
  // The text is written although the focus left, and the focus stays in the clicked field instead
  // of going back to the workspace.
  expect([textsOf(designer), document.activeElement]).toEqual([['Size!'], field])
})

it('closes without a trace when its element goes', async () => {
  const designer = await openEditor()
  await userEvent.keyboard('!')
  designer.store.removeElements(['Size'])
  // The editor must notice that its element is gone before undo brings it back. Without this wait
  // both changes would fall together, and the watcher would still find the element.
  await nextTick()
  designer.store.undo()
  await nextTick()
  expect([textsOf(designer), count('text-editor')]).toEqual([['Size'], 0])
})

it('breaks a long text only at Enter, and shows all of it beside and below its box', async () => {
  await openEditor()
  const box = byRole('text-editor')
  const area = box.querySelector('textarea')!
  const passesBox = () => [area.offsetWidth > box.offsetWidth, area.offsetHeight > box.offsetHeight]
  await userEvent.keyboard('W'.repeat(30))
  // Thirty letters without a break stay on one line: wider than the box, but not higher.
  expect(passesBox()).toEqual([true, false])
  await userEvent.keyboard('{Enter}W{Enter}W')
  expect(passesBox()).toEqual([true, true])
  // Equal sizes mean that the area has nothing left to scroll, so no part of the text is hidden.
  expect([area.scrollWidth, area.scrollHeight]).toEqual([area.offsetWidth, area.offsetHeight])
})

// As long as nothing is typed, Ctrl+D and Ctrl+X act on the element and leave two texts or none.
// After an A they act on the characters, so the element stays, with an empty text.
it.each([
  { typed: '{Control>}d{/Control}', texts: ['文本', '文本'] },
  { typed: '{Control>}x{/Control}', texts: [] },
  { typed: 'A{Control>}a{/Control}{Control>}x{/Control}{Tab}', texts: [''] },
])('takes $typed in a text that was just dropped', async ({ typed, texts }) => {
  const designer = await openDesigner([])
  await mouse.drag(centreOf('[data-tool="text"]'), at(30, 30))
  await userEvent.keyboard(typed)
  expect(textsOf(designer)).toEqual(texts)
})

const BOUND_HINT = '这是绑定字段，内容来自表格，请在数据源里修改绑定的列'

const doubleClick = () => mouse.doubleClick(at(15, 14))

async function selectAndEnter(): Promise<void> {
  await mouse.click(at(15, 14))
  await userEvent.keyboard('{Enter}')
}

it.each([
  { name: 'a double click on a field', type: 'field', open: doubleClick },
  { name: 'a double click on a bound text', type: 'text', open: doubleClick },
  { name: 'Enter on a bound text', type: 'text', open: selectAndEnter },
  { name: 'a double click on a fixed barcode', type: 'barcode', open: doubleClick },
] as const)('leads from $name to its source', async ({ type, open }) => {
  const isFixed = type === 'barcode'
  const source = isFixed ? {} : boundTo('A', '款号')
  const { ui } = await openDesigner([elementOf('1234', type, [10, 10, 30, 8], source)])
  await open()
  // A fixed barcode has no bound column to explain, so the status line shows its position as
  // usual.
  expect(ui.designerStatus.main).toBe(isFixed ? 'X: 10mm  Y: 10mm' : BOUND_HINT)
  expect(count('text-editor')).toBe(0)
  expect(document.querySelector('[role="tab"][aria-selected="true"]')?.textContent).toMatch(
    '数据源',
  )
})

it('opens no text of a locked template for typing', async () => {
  const locked = { passwordLock: PASSWORD_LOCK }
  await openDesigner([elementOf('Size', 'text', [10, 10, 30, 8])], locked)
  // Both ways in are tried on the same page, and each must end at the notice in the panel.
  for (const open of [doubleClick, selectAndEnter]) {
    await open()
    expect([count('text-editor'), count('panel-locked')]).toEqual([0, 1])
  }
})
