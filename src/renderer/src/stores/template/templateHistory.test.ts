import { createPinia, setActivePinia } from 'pinia'
import { afterEach, expect, it, vi } from 'vitest'
import type { HistoryCommand } from '@/core/history/commandStack'
import { ELEMENT_NAMES, type ElementType } from '@/core/document/records'
import { seededRandom } from '@/testing/seededRandom'
import { useTemplateStore } from './templateStore'

const STEPS = 10_000
const STEPS_PER_ROUND = 50
const MAX_ELEMENTS = 30
const MAX_TEMPLATES = 6

afterEach(() => vi.useRealTimers())

it('gives both documents again, byte for byte, after any edits', () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  setActivePinia(createPinia())
  const store = useTemplateStore()
  store.setTemplates([], '')
  const { below, pick } = seededRandom(20240607)
  const types = Object.keys(ELEMENT_NAMES) as ElementType[]
  const label = { width: 45, height: 100, unit: 'mm', cols: 1, rows: 1, gap: 2, rowGap: 2 } as const
  const paper = {
    ...label,
    marginTop: 0,
    marginLeft: 0,
    orientation: 'portrait',
    safeMargin: 2,
  } as const

  const elements = () => store.activeTemplate?.elements ?? []
  const someId = () => pick(elements())?.id ?? ''
  const someIds = () => elements().flatMap(({ id }) => (below(3) === 0 ? [id] : []))
  const someTemplateId = () => pick(store.templates)?.id ?? ''
  const add = () => store.addElement(pick(types) ?? 'text', below(4000) / 97, below(9000) / 97)
  const edits: (() => unknown)[] = [
    add,
    add,
    () =>
      store.updateElement(someId(), { source: { prefix: `${below(9)}` }, name: `名${below(9)}` }),
    () =>
      store.updateElements(someIds(), { width: below(5000) / 89, text: { fontSize: below(40) } }),
    () => store.updateElementPositions([{ id: someId(), x: below(40), y: below(90) }], '对齐'),
    () => store.moveElements(someIds(), below(99) / 7, -below(99) / 7, pick(['nudge', null])),
    () => store.removeElements(elements().length > MAX_ELEMENTS ? someIds() : [someId()]),
    () => store.duplicateElements(elements().length > MAX_ELEMENTS ? [] : someIds()),
    () => store.pasteElements(elements().slice(0, 2), below(5)),
    () => store.reorder(someId(), pick(['up', 'down', 'top', 'bottom']) ?? 'up'),
    () => store.templates.length < MAX_TEMPLATES && store.createTemplate(`新${below(99)}`),
    () => store.renameTemplate(someTemplateId(), `改${below(99)}`),
    () => store.deleteTemplate(someTemplateId()),
    () => store.setActiveTemplateLabel({ ...paper, width: 20 + below(60) }),
    () => store.setActiveTemplateBarcodeFormat(pick(['CODE128', 'QRCODE']) ?? 'CODE128'),
    () => store.setActiveTemplateAutoCompleteCheckDigit(below(2) === 0),
  ]
  const text = () => JSON.stringify([store.activeTemplateId, store.templates])

  const lastStep = () => store.history.commands().at(-1)

  for (let done = 0; done < STEPS; done += STEPS_PER_ROUND) {
    // Longer than edits merge: a round must not change the last step of the one before.
    vi.advanceTimersByTime(1000)
    const before = text()
    const stepBefore = lastStep()
    const steps = new Set<HistoryCommand | undefined>()
    while (steps.size < STEPS_PER_ROUND) {
      // No step of its own, but the steps around it must lead back to the right template.
      if (steps.size > 0 && below(10) === 0) store.setActiveTemplate(someTemplateId())
      pick(edits)?.()
      if (lastStep() !== stepBefore) steps.add(lastStep())
      vi.advanceTimersByTime(below(800))
    }
    const after = text()

    for (const _ of steps) expect(store.undo()).toBe(true)
    expect(text()).toBe(before)
    for (const _ of steps) expect(store.redo()).toBe(true)
    expect(text()).toBe(after)
  }
})
