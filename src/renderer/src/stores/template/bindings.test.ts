/*
 * Checks that template fields stay with their sheet columns while columns are inserted, deleted,
 * renamed or replaced. A small harness plays the part of the sheet: it swaps the column list
 * inside remapColumnKeys and answers a function that leads back through restoreColumnKeys. The
 * live binding check runs in the same setting, so the tests see the remapping and the check
 * working together. Keys are read from the active template, statuses from the check.
 */
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, describe, expect, it } from 'vitest'
import { effectScope, shallowRef } from 'vue'
import { indexToColumnKey } from '@/core/document/columnKeys'
import type { ColumnRef, SheetColumn } from '@/core/document/records'
import { bindingFollower } from '@/core/templates/bindingFollower'
import { useTemplateStore } from './templateStore'
import { useBindingCheck } from './useBindingCheck'

beforeEach(() => setActivePinia(createPinia()))

/**
 * Keys follow the position, so an insertion shifts the key of each column behind it: in a, b, c
 * the last is C, and in a, new, b, c it is D.
 */
function columnsNamed(names: readonly string[]): SheetColumn[] {
  return names.map((name, index) => ({
    key: indexToColumnKey(index),
    name,
    width: 65,
    isBlank: false,
  }))
}

/** What the sheet does to the templates while its columns move, and no more. */
function openSheet(...names: string[]) {
  const store = useTemplateStore()
  store.setTemplates([], '')
  const columns = shallowRef(columnsNamed(names))
  const check = effectScope().run(() =>
    useBindingCheck({ elements: () => store.activeTemplate?.elements ?? [], columns }),
  )

  /** Answers the undo. */
  function setColumns(next: string[]) {
    const before = columns.value
    const after = columnsNamed(next)
    // Puts the new columns in place first and then answers how bindings follow them. Calling it
    // with the lists exchanged gives the way back.
    const change = (from: SheetColumn[], to: SheetColumn[]) => () => {
      columns.value = to
      // Finds the old column by its name in the new list. From a, b, c, d to a, new, b, c, d,
      // index 2 becomes 3; to a, b, d it becomes null, and the field is lost.
      const mapIndex = (index: number) => {
        const position = to.findIndex(({ name }) => name === from[index]?.name)
        return position === -1 ? null : position
      }
      return bindingFollower(from, to, { mapIndex, isSame: () => true })
    }
    const remap = store.remapColumnKeys(change(before, after))
    return () => store.restoreColumnKeys(remap, change(after, before))
  }

  function addField(columnKey: string, columnName: string) {
    store.addElement('field', 1, 1, { columnBinding: { columnKey, columnName } })
    return store.activeTemplate?.elements.at(-1)?.id ?? ''
  }
  const keys = () =>
    store.activeTemplate?.elements.map(({ source }) => 'columnKey' in source && source.columnKey)
  const statuses = () => check?.result.value.results.map(({ result }) => result.status)
  return { store, columns, check, setColumns, addField, keys, statuses }
}

describe('a field bound to column C', () => {
  it('follows its column through inserting, deleting and every undo', () => {
    const { store, setColumns, addField, keys, statuses } = openSheet('a', 'b', 'c', 'd')
    const field = addField('C', 'c')
    // Gives the history a step that holds the field as it was before the insertion. Undoing it
    // later shows whether such a held state was rewritten too.
    store.moveElements([field], 5, 5)

    const undoInsertion = setColumns(['a', 'new', 'b', 'c', 'd'])
    expect(keys()).toEqual(['D'])
    // Takes back only the move. The state it brings back must already say D, though it was stored
    // when the column was C.
    store.undo()
    expect(keys()).toEqual(['D'])
    undoInsertion()
    expect(keys()).toEqual(['C'])

    const undoDeletion = setColumns(['a', 'b', 'd'])
    expect([keys(), statuses()]).toEqual([[''], ['lost']])
    undoDeletion()
    expect([keys(), statuses()]).toEqual([['C'], ['byName']])
  })

  it('moves back with the columns when it was bound after they moved', () => {
    const { store, setColumns, addField, keys } = openSheet('a', 'b', 'c')
    const undoInsertion = setColumns(['a', 'new', 'b', 'c'])
    // The remap was recorded before this field existed, so it holds no old key for it. The way
    // back has to be worked out from the columns: index 3 becomes 2, hence C.
    addField('D', 'c')
    undoInsertion()
    // Removes the field and brings it back, so the key is read from what the history holds.
    store.undo()
    store.redo()
    expect(keys()).toEqual(['C'])
  })

  it('stays unbound, which is not lost, in the steps from before it was bound', () => {
    const { store, setColumns, addField, keys, statuses } = openSheet('a', 'b', 'c')
    const field = addField('', '')
    store.updateElement(field, { source: { columnKey: 'C', columnName: 'c' } })
    // Deletes column c and puts it straight back, while the history still holds the field from
    // before it was bound.
    setColumns(['a', 'b'])()
    expect(keys()).toEqual(['C'])
    store.undo()
    // An unbound field gives no result at all, whereas a binding without its column would be
    // listed as lost.
    expect([keys(), statuses()]).toEqual([[''], []])
  })

  it('follows behind a lock, in read-only templates and inside a concatenation', () => {
    const { store, setColumns, addField, keys } = openSheet('a', 'b', 'c')
    const part = { kind: 'column', columnKey: 'C', columnName: 'c' } as const
    const affixes = { prefix: '', suffix: '', emptyBehavior: 'blank' } as const
    const nested = {
      ...affixes,
      mode: 'concat',
      columnKey: '',
      columnName: '',
      parts: [part],
    } as const
    const source = {
      ...nested,
      parts: [{ kind: 'text', value: '-' }, part, { kind: 'variable', source: nested }],
    }
    addField('A', 'a')
    const [element] = store.activeTemplate?.elements ?? []
    const [template] = store.templates
    if (!element || !template) throw new Error('one element was added')
    const lock: typeof template.passwordLock = JSON.parse('{}')
    const elements = [
      element,
      { ...element, id: 'parts', source: JSON.parse(JSON.stringify(source)) },
    ]
    store.setTemplates([{ ...template, elements, passwordLock: lock }], template.id)
    // From here on followColumns returns at once, so the new keys below can only come from the
    // remapping.
    store.setReadOnly(true)
    const start = JSON.stringify(store.templates)

    const undoInsertion = setColumns(['new', 'a', 'b', 'c'])
    expect(keys()).toEqual(['B', ''])
    // Matches only keys of one letter, which skips the blank keys of the concatenations. With one
    // column inserted in front, A becomes B, and C becomes D both in the direct part and in the
    // nested one.
    expect(JSON.stringify(store.templates).match(/"columnKey":"[A-Z]"/g)).toEqual([
      '"columnKey":"B"',
      '"columnKey":"D"',
      '"columnKey":"D"',
    ])
    undoInsertion()
    expect(JSON.stringify(store.templates)).toBe(start)
  })
})

describe('the binding check', () => {
  it('binds an element to the new key of its column, and lists what it cannot find', () => {
    const { store, columns, check, addField, keys, statuses } = openSheet('a', 'b', 'c')
    addField('B', 'b')
    addField('C', 'c')
    addField('E', 'e')
    const last = store.activeTemplate?.elements.at(-1)?.id ?? ''
    // Column b is now first, so its field moves to A by name. No column is called c, but key C
    // still exists and is kept. For e there is neither the name nor the key.
    columns.value = columnsNamed(['b', 'a', 'x'])
    expect([keys(), statuses()]).toEqual([
      ['A', 'C', 'E'],
      ['byName', 'byKey', 'lost'],
    ])
    store.updateElement(last, { name: '尺码' })
    const issues = check?.issues.value.map(({ elementName, columnName }) => [
      elementName,
      columnName,
    ])
    // A field found only by its key is listed as well as the lost one; the field found by name is
    // not.
    expect(issues).toEqual([
      ['字段 2', 'c'],
      ['尺码', 'e'],
    ])
  })

  it('runs again only when a binding or a column changes', () => {
    const { store, columns, check, addField } = openSheet('a')
    const field = addField('A', 'a')
    const report = check?.result.value
    store.moveElements([field], 5, 5)
    // Compares identity: the very same report means that moving the field did not run the check
    // again.
    expect(check?.result.value).toBe(report)
    columns.value = columnsNamed(['b'])
    expect(check?.result.value).not.toBe(report)
  })

  it('leaves a read-only template as it is until it may change', () => {
    const { store, columns, addField, keys, statuses } = openSheet('a', 'b')
    addField('B', 'b')
    store.setReadOnly(true)
    const before = store.templates
    columns.value = columnsNamed(['b'])
    expect([store.templates, statuses()]).toEqual([before, ['byName']])
    // The same array and not just an equal one, so nothing was written while read-only.
    expect(store.templates).toBe(before)
    // Lifting the lock is enough for the waiting rewrite; the columns do not change again.
    store.setReadOnly(false)
    expect(keys()).toEqual(['A'])
  })

  it('never matches the templates of one project with the sheet of another', () => {
    const { store, columns, addField, keys } = openSheet('货号', '颜色')
    addField('B', '颜色')
    // A deep copy from before the columns change places, so it still carries key B.
    const project = JSON.parse(JSON.stringify(store.templates))
    columns.value = columnsNamed(['颜色', '货号'])
    expect(keys()).toEqual(['A'])

    // A check between the two lines would find 颜色 first in the old sheet and rebind the field to
    // A, which is 货号 in the new one. Held until both are in place, it finds no such name and keeps
    // B.
    store.holdBindingChecks(() => {
      store.setTemplates(project, '')
      columns.value = columnsNamed(['货号', '色号'])
    })
    expect(keys()).toEqual(['B'])
  })

  it('gives the old keys back when the import that made it rewrite them is undone', () => {
    const { store, columns, addField, keys } = openSheet('a', '旧')
    addField('B', '颜色')
    const change = (names: string[]) => () => {
      columns.value = columnsNamed(names)
      // Leaves the binding alone, so the A expected below comes from the check, which finds 颜色 in
      // first place once the hold ends.
      return (binding: ColumnRef) => binding
    }
    const remap = store.remapColumnKeys(change(['颜色', 'b']))
    expect(keys()).toEqual(['A'])
    // Neither column is called 颜色 any more, so a check alone would stay with A. The B comes from
    // the recorded remap.
    store.restoreColumnKeys(remap, change(['a', '旧']))
    expect(keys()).toEqual(['B'])
  })
})
