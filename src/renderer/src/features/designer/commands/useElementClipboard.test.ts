/*
 * Checks the designer's clipboard against real stores: where pasted elements land, what a locked
 * template refuses, and how a copied field follows its column. Each test opens a small sheet and
 * two templates through openWith, one of them locked, with the same element in both and selected.
 * Commands run one after another, as each depends on the selection and paste step left by the one
 * before.
 */
import { expect, it, onTestFinished } from 'vitest'
import { effectScope } from 'vue'
import type { LabelElement } from '@/core/document/records'
import { openSheet } from '@/stores/sheet/testing/openSheet'
import { useTemplateStore } from '@/stores/template/templateStore'
import { boundTo, elementOf, PASSWORD_LOCK, templateOf } from '../testing/elements'
import { useElementClipboard } from './useElementClipboard'

function openWith(element: LabelElement) {
  const { store: sheet } = openSheet(['款号', '颜色', '尺码'], ['YR-1', '黑', 'M'])
  const store = useTemplateStore()
  const locked = templateOf([element], { id: 'locked', passwordLock: PASSWORD_LOCK })
  store.setTemplates([templateOf([element]), locked], 'template')
  store.setSelection([element.id])
  // The clipboard registers a cleanup, which needs a scope when there is no component around it.
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  const clipboard = scope.run(useElementClipboard)
  if (!clipboard) throw new Error('The scope has ended.')
  return { sheet, store, clipboard, elements: () => store.activeTemplate?.elements ?? [] }
}

// A step is 2 mm. Copying starts at step 1, so pastes land at 12, 14 and 16; cutting starts at 0,
// so the first lands back on 10. Duplicating moves the selected copy from 12 to 14 without using
// up a step, which is why the next paste also lands on 14. In the last row nothing is selected
// after the removal, so copy and cut keep the old content, and the paste takes step 2.
it.each([
  { commands: ['copy', 'paste', 'paste', 'paste'], places: [10, 12, 14, 16] },
  { commands: ['cut', 'paste', 'paste'], places: [10, 12] },
  { commands: ['copy', 'paste', 'duplicate', 'paste'], places: [10, 12, 14, 14] },
  { commands: ['copy', 'paste', 'remove', 'copy', 'cut', 'paste'], places: [10, 14] },
] as const)('places the elements of $commands', ({ commands, places }) => {
  const { store, clipboard, elements } = openWith(elementOf('box', 'rect', [10, 10, 5, 5]))
  for (const command of commands) clipboard[command]()
  expect(elements().map(({ x }) => x)).toEqual(places)
  expect(store.selectedIds).toEqual([elements().at(-1)?.id])
})

it('copies out of a locked template, but neither cuts nor pastes there', () => {
  const { store, clipboard } = openWith(elementOf('box', 'rect', [10, 10, 5, 5]))
  store.setActiveTemplate('locked')
  store.setSelection(['box'])
  // The removal is refused first, so nothing reaches the clipboard either.
  expect([clipboard.cut(), clipboard.hasContent.value]).toEqual([false, false])
  expect([clipboard.copy(), clipboard.paste(), store.selectedIds]).toEqual([true, false, ['box']])
  store.setActiveTemplate('template')
  expect(clipboard.paste()).toBe(true)
})

it('keeps the places of elements in another template, where nothing lies below them', () => {
  const { store, clipboard, elements } = openWith(elementOf('box', 'rect', [10, 10, 5, 5]))
  clipboard.copy()
  store.createTemplate('新')
  clipboard.paste()
  clipboard.paste()
  // Read before switching back, because elements() looks at the active template. The new template
  // starts at step 0 and gives 10 and 12, while the first one still stands at step 1.
  const elsewhere = elements().map(({ x, y }) => [x, y])
  store.setActiveTemplate('template')
  clipboard.paste()
  expect([elsewhere, elements().map(({ x }) => x)]).toEqual([
    [
      [10, 10],
      [12, 12],
    ],
    [10, 12],
  ])
})

type Sheet = ReturnType<typeof openWith>['sheet']

it.each([
  { name: 'a column is inserted', change: (sheet: Sheet) => sheet.insertColumns(0, 1), key: 'C' },
  { name: 'one before is deleted', change: (sheet: Sheet) => sheet.deleteColumns([0]), key: 'A' },
  { name: 'its own is deleted', change: (sheet: Sheet) => sheet.deleteColumns([1]), key: '' },
  {
    name: 'that deletion is undone',
    // The undo runs only if the deletion took place.
    change: (sheet: Sheet) => sheet.deleteColumns([1]) && sheet.undo(),
    key: 'B',
  },
])('pastes a field with the key "$key" after $name', ({ change, key }) => {
  const field = elementOf('colour', 'field', [0, 0, 30, 8], boundTo('B', '颜色'))
  const { sheet, clipboard, elements } = openWith(field)
  // Cutting leaves the template empty, so the pasted field is the only one to compare. The sheet
  // changes while the field exists on the clipboard alone.
  clipboard.cut()
  change(sheet)
  clipboard.paste()
  expect(elements()).toMatchObject([{ source: { columnKey: key } }])
})
