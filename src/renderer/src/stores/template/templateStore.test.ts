import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import type { LabelElement, Template } from '@/core/document/records'
import { useTemplateStore } from './templateStore'

beforeEach(() => {
  setActivePinia(createPinia())
  vi.useFakeTimers({ toFake: ['Date'] })
})
afterEach(() => vi.useRealTimers())

function template(id: string, fields: Partial<Template> = {}): Template {
  return { id, name: id, createdAt: '', updatedAt: '', elements: [], ...fields }
}

function openStore(templates = [template('one')]) {
  const store = useTemplateStore()
  store.setTemplates(templates, templates[0]?.id)
  return store
}

function documentText(store: ReturnType<typeof useTemplateStore>) {
  return JSON.stringify([store.activeTemplateId, store.templates])
}

function elementIds(store: ReturnType<typeof useTemplateStore>) {
  return store.activeTemplate?.elements.map(({ id }) => id) ?? []
}

describe('loading', () => {
  it.each([
    {
      name: 'makes a blank template where there is none',
      templates: [],
      requested: 'one',
      result: { blankTemplateCreated: true, activeTemplateRepaired: true },
      active: '空白模板',
    },
    {
      name: 'falls back to the first template',
      templates: [template('one'), template('two')],
      requested: '  ',
      result: { blankTemplateCreated: false, activeTemplateRepaired: true },
      active: 'one',
    },
    {
      name: 'takes the requested template',
      templates: [template('one'), template('two')],
      requested: 'two',
      result: { blankTemplateCreated: false, activeTemplateRepaired: false },
      active: 'two',
    },
  ])('$name', ({ templates, requested, result, active }) => {
    const store = openStore()
    store.addElement('text', 1, 1)
    expect(store.setTemplates(templates, requested)).toEqual(result)
    expect(store.activeTemplate?.name).toBe(active)
    expect(store.canUndo).toBe(false)
  })
})

describe('an undo step', () => {
  it('leaves the templates alone that it does not change', () => {
    const store = openStore([template('one'), template('two')])
    const [, other] = store.templates
    store.addElement('text', 1, 1)
    store.undo()
    expect(store.templates[1]).toBe(other)
  })

  it('takes in quick edits of the same fields, counted from the last of them', () => {
    const store = openStore()
    store.addElement('text', 1, 1)
    const [id = ''] = elementIds(store)
    const start = documentText(store)
    const edit = (fontSize: number, options?: { mergeable: boolean }) =>
      store.updateElement(id, { text: { fontSize } }, options)

    edit(11)
    vi.advanceTimersByTime(400)
    edit(12)
    vi.advanceTimersByTime(400)
    edit(13)
    store.undo()
    expect(documentText(store)).toBe(start)

    store.redo()
    vi.advanceTimersByTime(501)
    edit(14)
    edit(15, { mergeable: false })
    const sizes = [1, 2, 3].map(() => {
      store.undo()
      return store.activeTemplate?.elements[0]?.text?.fontSize
    })
    expect(sizes).toEqual([14, 13, 10])
  })

  it('takes in all that a held key repeats, however late it begins to', () => {
    const store = openStore()
    store.addElement('rect', 1, 1)
    const start = documentText(store)
    for (const [isRepeated, pauseMs] of [
      [false, 900],
      [true, 30],
      [true, 30],
    ] as const) {
      store.moveElements(elementIds(store), 1, 0, 'held', { isRepeated })
      vi.advanceTimersByTime(pauseMs)
    }
    store.undo()
    expect(documentText(store)).toBe(start)
  })

  it('does not exist for edits that change nothing, or take each other back', () => {
    const store = openStore()
    store.addElement('rect', 1, 1)
    const [id = ''] = elementIds(store)
    const before = documentText(store)
    const steps = store.history.commands()
    vi.advanceTimersByTime(400)
    store.updateElement(id, { x: 1 })
    store.reorder(id, 'top')
    store.updateElement(id, { x: 1.1 })
    store.updateElement(id, { x: 1 })
    expect(documentText(store)).toBe(before)
    expect(store.history.commands()).toEqual(steps)
  })

  it('does not exist for an edit that fails', () => {
    const store = openStore()
    store.addElement('barcode', 1, 1)
    const before = documentText(store)
    const ids = elementIds(store)
    expect(() => store.updateElements(ids, { barcode: { moduleWidth: 7 } })).toThrow(RangeError)
    expect(() => store.moveElements(ids, NaN, 0)).toThrow('移动距离必须是有限数字')
    expect(() => store.updateElementPositions([{ id: ids[0] ?? '', x: 0, y: NaN }], '')).toThrow(
      '元素坐标必须是有效数字，请重新输入。',
    )
    expect(documentText(store)).toBe(before)
    store.undo()
    expect(elementIds(store)).toEqual([])
  })

  it('never leaves elements of another template selected', () => {
    const store = openStore()
    store.createTemplate('新')
    store.addElement('text', 1, 1)
    store.setSelection([...elementIds(store), 'unknown'])
    expect(store.selectedIds).toEqual(elementIds(store))
    store.undo()
    store.undo()
    expect([store.activeTemplateId, store.selectedIds]).toEqual(['one', []])
  })
})

describe('read-only', () => {
  it('refuses every edit and forgets the history for good', () => {
    const store = openStore([template('one'), template('two')])
    store.addElement('text', 1, 1)
    store.setReadOnly(true)
    const before = documentText(store)

    expect([
      store.addElement('text', 1, 1),
      store.updateElements(elementIds(store), { x: 5 }),
      store.pasteElements(store.activeTemplate?.elements ?? [], 2),
      store.deleteTemplate('two'),
      store.setActiveTemplateBarcodeFormat('QRCODE'),
    ]).toEqual([false, false, [], false, 0])
    expect(documentText(store)).toBe(before)
    expect(store.setActiveTemplate('two')).toBe(true)

    store.setReadOnly(false)
    expect([store.canUndo, store.undo()]).toEqual([false, false])
  })
})

describe('elements', () => {
  it('get a name and a place above the others', () => {
    const store = openStore()
    store.addElement('text', 1.005, 1)
    store.addElement('line', 1, 1, { value: '' })
    store.addElement('text', 1, 1)
    const shown = store.activeTemplate?.elements.map(({ name, x, width, height, zIndex }) => {
      return [name, x, width, height, zIndex]
    })
    expect(shown).toEqual([
      ['文本 1', 1.01, 10, 10, 1],
      ['直线 1', 1, 10, 0.2, 2],
      ['文本 2', 1, 10, 10, 3],
    ])
  })

  it('are pasted in their stacking order above what is there', () => {
    const store = openStore()
    store.addElement('text', 1, 1, { name: '上' })
    store.addElement('text', 2, 2, { name: '下' })
    const [upper, lower] = store.activeTemplate?.elements ?? []
    if (!upper || !lower) throw new Error('two elements were added')

    const pasted = store.pasteElements([{ ...upper, zIndex: 5 }, lower], 2)
    const copies = store.activeTemplate?.elements.slice(2)
    expect(copies?.map(({ id }) => id)).toEqual(pasted)
    expect(copies?.map(({ name, x, zIndex }) => [name, x, zIndex])).toEqual([
      ['下', 4, 3],
      ['上', 3, 4],
    ])
  })

  it('are copied only as long as the file can be opened again', () => {
    const store = openStore()
    store.addElement('text', 1, 1)
    while (store.duplicateElements(elementIds(store)));
    expect(elementIds(store)).toHaveLength(2048)
  })

  it('of unknown kinds stay as they are while those around them change', () => {
    const unknown: LabelElement = JSON.parse('{"id":"new","type":"hologram","depth":3}')
    const store = openStore([template('one', { elements: [unknown] })])
    store.addElement('text', 1, 1)
    store.moveElements(elementIds(store), 5, 5)
    store.duplicateElements(elementIds(store))
    expect(
      store.activeTemplate?.elements.map(({ id, x, zIndex }) => [id === 'new', x, zIndex]),
    ).toEqual([
      [true, undefined, undefined],
      [false, 6, 1],
      [false, 8, 2],
    ])
    expect(store.activeTemplate?.elements[0]).toEqual(unknown)

    store.reorder('new', 'top')
    expect(store.activeTemplate?.elements.at(-1)).toEqual({ ...unknown, zIndex: 3 })
  })

  it.each([
    { move: 'up', order: 'bac' },
    { move: 'down', order: 'abc' },
    { move: 'top', order: 'bca' },
    { move: 'bottom', order: 'abc' },
  ] as const)('restacked $move give $order', ({ move, order }) => {
    const store = openStore()
    for (const name of ['a', 'b', 'c']) store.addElement('rect', 0, 0, { name })
    expect(store.reorder(elementIds(store)[0] ?? '', move)).toBe(true)
    const { elements = [] } = store.activeTemplate ?? {}
    expect(elements.map(({ name, zIndex }) => `${name}${zIndex}`).join()).toBe(
      [...order].map((name, index) => `${name}${index + 1}`).join(),
    )
  })
})

describe('templates', () => {
  it('turn their codes into the other kind in one step', () => {
    const store = openStore()
    store.addElement('barcode', 1, 1)
    store.addElement('barcode', 1, 1)
    expect(store.setActiveTemplateBarcodeFormat('QRCODE')).toBe(2)
    expect(store.setActiveTemplateBarcodeFormat('QRCODE')).toBe(0)
    expect(store.activeTemplate?.elements.map(({ name }) => name)).toEqual(['二维码 1', '二维码 2'])
    store.undo()
    expect(store.activeBarcodeFormat).toBe('CODE128')
  })

  it('get their own codes again when they are turned back at once, and plain ones after an edit', () => {
    const store = openStore()
    store.addElement('barcode', 1, 1)
    store.addElement('qrcode', 1, 20)
    const [id = ''] = elementIds(store)
    store.updateElement(id, { width: 31.35, barcode: { symbology: 'ean13' } })
    const own = store.activeTemplate?.elements
    const turn = store.setActiveTemplateBarcodeFormat
    expect([turn('QRCODE'), turn('CODE128')]).toEqual([1, 1])
    expect(store.activeTemplate?.elements).toEqual(own)

    turn('QRCODE')
    store.updateElement(id, { x: 2 })
    expect(turn('CODE128')).toBe(2)
  })

  it('always leave one, and the active one is replaced by the first', () => {
    const store = openStore()
    expect(store.deleteTemplate('one')).toBe(false)
    store.createTemplate(' 新 ')
    expect(store.activeTemplate?.name).toBe('新')
    store.deleteTemplate(store.activeTemplateId)
    expect(store.activeTemplateId).toBe('one')
  })
})
