import { afterEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import type { Template } from '@/core/document/records'
import type { SheetStore } from '@/stores/sheet/sheetStore'
import { useTemplateStore } from '@/stores/template/templateStore'
import { useBindingCheck } from '@/stores/template/useBindingCheck'
import { seededRandom } from '@/testing/seededRandom'
import { openSheet } from './sheet/testing/openSheet'
import { choices, COLUMN_NAMES, sheetEdits, templateEdits } from './testing/randomEdits'

const WALKS = 40
const MOVES = 500
/** Many moves on a busy computer. */
const TIMEOUT_MS = 60_000

interface Stores {
  readonly sheet: SheetStore
  readonly designer: ReturnType<typeof useTemplateStore>
}

/** How many steps each history has done. */
type Place = Record<keyof Stores, number>

afterEach(() => vi.useRealTimers())

it.each([
  ['find their columns by name', true],
  // Then the binding check rewrites none.
  ['know them by key alone', false],
])(
  'sheet and labels are the same on any way back to the same steps, when fields %s',
  (_, isChecked) => {
    vi.useFakeTimers({ toFake: ['Date'] })
    for (let seed = 1; seed <= WALKS; seed++) walk(seed, isChecked)
  },
  TIMEOUT_MS,
)

/** Edits, undoes and redoes in both histories, and compares wherever it has been before. */
function walk(seed: number, isChecked: boolean): void {
  const { store: sheet } = openSheet(COLUMN_NAMES.slice(0, 4), ['A1', '红', 'M', '3'], ['A2', '蓝'])
  const stores = { sheet, designer: useTemplateStore() }
  const { designer } = stores
  designer.setTemplates([], '')
  const elements = () => designer.activeTemplate?.elements ?? []
  const scope = effectScope()
  if (isChecked) scope.run(() => useBindingCheck({ elements, columns: () => sheet.columns }))

  const random = seededRandom(seed)
  const { below, pick } = random
  const freeChoices = choices(designer, sheet, random)
  const edits = {
    sheet: sheetEdits(sheet, random),
    designer: templateEdits(designer, sheet, random),
  }
  const place: Place = { sheet: 0, designer: 0 }
  const memory = createMemory(stores)
  const newestStep = () => designer.history.commands()[designer.history.length - 1]

  function edit(history: keyof Stores): void {
    const newest = newestStep()
    if (!pick(edits[history])?.()) return
    // Quick edits of the same thing become one step.
    const isMerged = history === 'designer' && newestStep() === newest
    if (!isMerged) place[history]++
    memory.forgetFrom(history, place[history])
  }

  for (let move = 0; move < MOVES; move++) {
    vi.advanceTimersByTime(below(900))
    const history = below(2) === 0 ? 'sheet' : 'designer'
    const kind = below(20)
    if (kind === 0) {
      pick(freeChoices)?.()
      memory.forgetDocuments()
    } else if (kind < 8) edit(history)
    else if (kind < 14) place[history] -= Number(stores[history].undo())
    else place[history] += Number(stores[history].redo())
    memory.compare(place)
  }
  scope.stop()
}

/** What was seen at each place, until an edit or a choice makes it another one. */
function createMemory({ sheet, designer }: Stores) {
  let visited: (Place & { documents: string })[] = []
  /** An element bound at one step of the sheet stays so, whatever else the designer does to it. */
  let bindings: Record<string, string>[] = []

  function forgetFrom(history: keyof Stores, step: number): void {
    visited = visited.filter((place) => place[history] < step)
    if (history === 'sheet') bindings = bindings.slice(0, step)
  }

  function compare(place: Place): void {
    const { totalPieces, checkedRows, printConfig } = sheet
    const parts = [sheet.getSheet(), printConfig, totalPieces, checkedRows, designer.templates]
    const documents = JSON.stringify(parts)
    const known = visited.find((other) => isSamePlace(other, place))
    if (known) expect(documents).toBe(known.documents)
    else visited.push({ ...place, documents })

    const before = bindings[place.sheet]
    const now = columnKeysOf(designer.templates)
    expect({ ...now, ...before }).toEqual({ ...before, ...now })
    bindings[place.sheet] = { ...before, ...now }
  }

  return { forgetFrom, forgetDocuments: () => (visited = []), compare }
}

function isSamePlace(left: Place, right: Place): boolean {
  return left.sheet === right.sheet && left.designer === right.designer
}

/** By element and by the prefix that each new binding brings. */
function columnKeysOf(templates: readonly Template[]): Record<string, string> {
  const elements = templates.flatMap((template) => template.elements)
  return Object.fromEntries(
    elements.map(({ id, source }) => [
      `${id} ${source.prefix}`,
      `${JSON.stringify(source).match(/"columnKey":".*?"/g)}`,
    ]),
  )
}
