import { isDeepStrictEqual } from 'node:util'
import type { JSHandle, KeyInput, Page } from 'puppeteer-core'
import { expect, it } from 'vitest'
import type { LabelElement, Template } from '@/core/document/records'
import { elementOf, templateOf } from '@/features/designer/testing/elements'
import { scratchFolder } from '@/testing/scratchFolder'
import { enterDesigner, onLabel, type MmPlace } from './harness/designer'
import { pressCtrl, shownFile, storeOf } from './harness/mainWindow'
import { clickMenuEntry } from './harness/menus'
import { writeProject } from './harness/projectFiles'
import { clickCell } from './harness/sheet'
import { useProgram } from './harness/useProgram'

interface TemplateStore {
  activeTemplate: Template
  setTemplates: (templates: Template[], activeId: string) => void
  setSelection: (ids: string[]) => void
}

interface State {
  x: number
  y: number
  /** The rectangles below it. */
  layer: number
  align: string | undefined
}
/** What is new about an element, and about each copy. */
type Edit = (before: State) => Partial<State>[]

const centred = { text: { align: 'center' } } as const
/** A rectangle lies between any two others, so that each step through the layers shows. */
const spacer = elementOf('', 'rect', [35, 70, 5, 5])
const TEMPLATE = templateOf([
  { ...spacer, id: '1' },
  elementOf('A', 'text', [5, 5, 20, 8], centred),
  { ...spacer, id: '2' },
  elementOf('B', 'text', [5, 20, 20, 8], centred),
  { ...spacer, id: '3' },
  elementOf('123', 'barcode', [5, 40, 35, 12]),
  { ...spacer, id: '4' },
])
const PLACES: Record<string, MmPlace> = { A: [10, 8], 123: [10, 45] }
const SELECTIONS = [['A'], ['123'], ['A', 'B']]
const PANEL = '[data-role="property-panel"]'

const stays: Edit = () => [{}]
const goes: Edit = () => []
const isCopied: Edit = ({ x, y }) => [{}, { x: x + 2, y: y + 2, layer: 4 }]
const moves =
  (dx: number, dy: number): Edit =>
  ({ x, y }) => [{ x: x + dx, y: y + dy }]
const aligns =
  (to: string): Edit =>
  ({ align }) => [{ align: align && to }]

const EDITS: Record<string, Edit> = {
  ArrowLeft: moves(-0.1, 0),
  ArrowDown: moves(0, 0.1),
  'Shift+ArrowRight': moves(1, 0),
  'Shift+ArrowUp': moves(0, -1),
  'Alt+ArrowLeft': moves(-0.01, 0),
  'Alt+ArrowRight': moves(0.01, 0),
  'Alt+ArrowUp': moves(0, -0.01),
  'Alt+ArrowDown': moves(0, 0.01),
  'Control+Shift+KeyL': aligns('left'),
  'Control+Shift+KeyR': aligns('right'),
  'Control+Shift+KeyR Control+Shift+KeyE': aligns('center'),
  'Control+BracketRight': ({ layer }) => [{ layer: layer + 1 }],
  'Control+Shift+BracketRight': () => [{ layer: 4 }],
  'Control+BracketLeft': ({ layer }) => [{ layer: layer - 1 }],
  'Control+Shift+BracketLeft': () => [{ layer: 0 }],
  'Control+KeyD': isCopied,
  'Control+KeyC Control+KeyV': isCopied,
  'Control+KeyX': goes,
  Delete: goes,
  'Delete Control+KeyZ': stays,
  'Delete Control+KeyZ Control+KeyY': goes,
  'Delete Control+KeyZ Control+Shift+KeyZ': goes,
  'ArrowLeft Control+KeyA Delete': goes,
  'Control+KeyF Escape Delete': goes,
}
/** The tool in hand, or an open text. */
const MODES: Record<string, string> = {
  KeyH: 'hand',
  'KeyH KeyV': 'select',
  KeyT: 'text',
  KeyF: 'field',
  KeyB: 'barcode',
  KeyQ: 'qrcode',
  KeyR: 'rect',
  KeyL: 'line',
  'KeyL Escape': 'select',
  Space: 'hand',
  F2: 'editing',
  Enter: 'editing',
}

/** Each from the cells, on another visit or with the designer still there. */
const FIRST_KEYS = [
  'KeyT',
  'KeyB',
  'Space',
  'ArrowLeft Control+KeyA Delete',
  'Control+KeyC Control+KeyV',
  'Delete Control+KeyZ Control+KeyY',
]

/** They lead to the label also where it is shown and the cells were used last. */
const ROADS: Record<string, (page: Page) => Promise<unknown>> = {
  'Ctrl+2': (page) => pressCtrl(page, '2'),
  'the view menu': (page) => clickMenuEntry(page, 'modeDesign'),
  'the template menu': (page) => clickMenuEntry(page, 'designCurrentTemplate'),
  async 'a new template'(page) {
    await clickMenuEntry(page, 'newTemplate')
    await page.locator('[data-role="template-manage-confirm"]').click()
  },
}

const FILES = { brenvik: '吊牌.bvkp', norlune: '吊牌.nrlp' }

it.each(['brenvik', 'norlune'] as const)(
  'the designer answers every key, whatever was clicked before (%s)',
  async (brand) => {
    const project = { templates: [TEMPLATE], activeTemplateId: TEMPLATE.id }
    const path = writeProject(scratchFolder(), FILES[brand], ['1'], project)
    const page = await useProgram({ brand, files: [path] }).mainPage()
    await shownFile(page, FILES[brand])
    const store = await storeOf<TemplateStore>(page, 'template')

    const press = keysOf(page)
    const wrong: object[] = []
    async function look(keys: string, clicked: string, ids: string[], selected: string[]) {
      const { mode, elements } = await lookAndReset(store, selected)
      const got = { mode, states: ids.map((id) => statesOf(elements, id)) }
      const expected = expectedOf(keys, ids)
      if (!isDeepStrictEqual(got, expected)) wrong.push({ keys, clicked, ids, got, expected })
    }

    await lookAndReset(store, ['A'])
    for (const before of ['mode-control', 'mode-design']) {
      for (const keys of FIRST_KEYS) {
        await page.click(`[data-role="${before}"]`)
        await clickCell(page, 'A', 2)
        await enterDesigner(page)
        await Promise.all(keys.split(' ').flatMap(press))
        await look(keys, before, ['A'], ['A'])
        await Promise.all(press('Escape'))
      }
    }
    for (const [road, follow] of Object.entries(ROADS)) {
      await clickCell(page, 'A', 2)
      await follow(page)
      await Promise.all(press('KeyT'))
      await look('KeyT', road, [], [])
      await Promise.all(press('Escape'))
    }
    for (const ids of SELECTIONS) {
      for (const clicked of ['canvas', 'button', 'list'] as const) {
        const selected = clicked === 'canvas' ? ids.slice(1) : ids
        await lookAndReset(store, ids)
        await page.mouse.move(...(await placeOf(page, clicked, ids)))
        await lookAndReset(store, selected)
        for (const keys of Object.keys({ ...EDITS, ...MODES })) {
          // All at once: a busy browser would take a minute to answer one after the other.
          await Promise.all([
            ...['Escape', 'KeyV'].flatMap(press),
            ...(clicked === 'canvas' ? press('Shift') : []),
            page.mouse.down(),
            page.mouse.up(),
            ...(clicked === 'list' ? press('Enter') : []),
            ...keys.split(' ').flatMap(press),
          ])
          await look(keys, clicked, ids, selected)
        }
      }
    }
    expect(wrong).toEqual([])
  },
  120_000,
)

function expectedOf(keys: string, ids: readonly string[]) {
  const mode = MODES[keys] ?? 'select'
  const edit = EDITS[keys] ?? stays
  return {
    mode: mode === 'editing' && ids.join() !== 'A' ? 'select' : mode,
    states: ids.map((id) =>
      statesOf(TEMPLATE.elements, id).flatMap((before) =>
        edit(before).map((change) => ({ ...before, ...change })),
      ),
    ),
  }
}

/** The element first, then its copies: they have its text. */
function statesOf(elements: LabelElement[], value: string): State[] {
  return elements.flatMap(({ x, y, text, source }, index) => {
    if (source.mode !== 'static' || source.value !== value) return []
    const layer = elements.slice(0, index).filter(({ type }) => type === 'rect').length
    return [{ x, y, layer, align: text?.align }]
  })
}

/** What the last keys have made of the template, which then begins anew. */
function lookAndReset(store: JSHandle<TemplateStore>, ids: readonly string[]) {
  return store.evaluate(
    ({ activeTemplate, setTemplates, setSelection }, template, selected) => {
      const tool = document.querySelector<HTMLElement>('[data-tool][aria-pressed="true"]')
      const isEditing = document.querySelector('[data-role="text-editor"]') !== null
      const isPanning = document.querySelector('.is-pan-mode') !== null
      setTemplates([template], template.id)
      setSelection([...selected])
      const mode = isEditing ? 'editing' : isPanning ? 'hand' : tool?.dataset.tool
      return { mode, elements: activeTemplate.elements }
    },
    TEMPLATE,
    ids,
  )
}

async function placeOf(page: Page, clicked: string, [id]: readonly string[]) {
  if (clicked === 'canvas') return onLabel(page, PLACES[id ?? ''] ?? [0, 0])
  const control = clicked === 'list' ? `${PANEL} .x-select` : '[data-role="snap-toggle"]'
  return page.$eval(control, (element): [number, number] => {
    const { x, y, width, height } = element.getBoundingClientRect()
    return [x + width / 2, y + height / 2]
  })
}

/** Each combination is held until the next. */
function keysOf({ keyboard }: Page) {
  let held: KeyInput[] = []
  return (combination: string): Promise<void>[] => {
    const released = held
    held = combination.split('+') as KeyInput[]
    return [...released.map((key) => keyboard.up(key)), ...held.map((key) => keyboard.down(key))]
  }
}
