import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import type { ElementSource } from '@/core/document/records'
import type { SheetStore } from './sheet/sheetStore'

const HEADERS = ['货号', '价', '颜色', '价']
const CELLS = ['K1', '50', '红', '199']
/** Both are chosen for labels: the colour, and the second of two columns with one name. */
const CHOSEN = [2, 3]

const changes: {
  name: string
  change: (sheet: SheetStore) => unknown
  /** Blank where the column is lost. */
  texts: readonly [colour: string, price: string]
}[] = [
  { name: 'columns inserted before', change: (s) => s.insertColumns(0, 2), texts: ['红', '199'] },
  {
    name: 'a namesake typed beside',
    change: (s) => s.writeBeside('', [], [{ colIndex: 4, value: '价' }]),
    texts: ['红', '199'],
  },
  { name: 'one deleted before', change: (s) => s.deleteColumns([0]), texts: ['红', '199'] },
  { name: 'its namesake deleted', change: (s) => s.deleteColumns([1]), texts: ['红', '199'] },
  { name: 'the columns deleted', change: (s) => s.deleteColumns([2, 3]), texts: ['', ''] },
  { name: 'its header changed', change: (s) => s.setColumnName(3, '特价'), texts: ['红', '199'] },
  { name: "its namesake's changed", change: (s) => s.setColumnName(1, 'x'), texts: ['红', '199'] },
  {
    name: 'another file with the columns in another order',
    change: (s) =>
      s.importRows('overwrite', ['价', '颜色', '价', '货号'], [['5', '蓝', '7', 'K2']]),
    texts: ['蓝', '7'],
  },
  {
    name: 'one with another header in the same place',
    change: (s) => s.importRows('overwrite', ['货号', '价', '色', '价'], [['K2', '5', '蓝', '7']]),
    texts: ['蓝', '7'],
  },
  {
    name: 'one without the columns, but with others in their places',
    change: (s) => s.importRows('overwrite', ['x', '价', '货号', 'y'], [['1', '2', '3', '4']]),
    texts: ['', ''],
  },
  {
    name: 'rows below, with a third namesake',
    change: (s) => s.importRows('append', ['颜色', '价', '价'], [['蓝', '5', '7']]),
    texts: ['红', '199'],
  },
]

const affixes = { prefix: '', suffix: '', emptyBehavior: 'blank' } as const
const price = (binding: { columnKey: string; columnName: string }) =>
  ({ ...affixes, ...binding, mode: 'price', decimals: 0, thousandsSeparator: false }) as const
const joined = { ...affixes, mode: 'concat', columnKey: 'A', columnName: '货号' } as const
const holders: Record<string, (binding: Parameters<typeof price>[0]) => ElementSource> = {
  field: (binding) => ({ ...affixes, ...binding, mode: 'column' }),
  price,
  'lookup table': (binding) => ({
    ...affixes,
    ...binding,
    mode: 'lookup',
    mapping: {},
    fallback: 'original',
  }),
  'joined text': (binding) => ({ ...joined, parts: [{ kind: 'column', ...binding }] }),
  'part of a part': (binding) => ({
    ...joined,
    parts: [{ kind: 'variable', source: price(binding) }],
  }),
}

describe.each(['brenvik', 'norlune'])('in the brand %s', (brand) => {
  /** The brand is built in, so each loads the stores anew. */
  async function loadStores() {
    const { openSheet } = await import('./sheet/testing/openSheet')
    const { useTemplateStore } = await import('./template/templateStore')
    const { useBindingCheck } = await import('./template/useBindingCheck')
    const { evaluateVariableSource } = await import('@/core/rendering/variableSource')
    return { openSheet, useTemplateStore, useBindingCheck, evaluateVariableSource }
  }
  let stores: Awaited<ReturnType<typeof loadStores>>
  beforeAll(async () => {
    vi.resetModules()
    vi.stubEnv('VELMORA_BRAND', brand)
    stores = await loadStores()
  }, 60_000)
  afterAll(() => vi.unstubAllEnvs())

  function openLabel(sourceFor: (typeof holders)[string]) {
    const { store: sheet } = stores.openSheet(HEADERS, CELLS)
    const templates = stores.useTemplateStore()
    templates.setTemplates([], '')
    const elements = () => templates.activeTemplate?.elements ?? []
    for (const position of CHOSEN) {
      const { key: columnKey = '', name: columnName = '' } = sheet.columns[position] ?? {}
      templates.addElement('field', 1, 1)
      const id = elements().at(-1)?.id ?? ''
      templates.updateElement(id, { source: sourceFor({ columnKey, columnName }) })
    }
    const check = effectScope().run(() =>
      stores.useBindingCheck({ elements, columns: () => sheet.columns }),
    )
    const context = () => ({
      row: { cells: [...(sheet.rows[0]?.cells ?? [])] },
      columns: sheet.columns,
      pieceIndex: 0,
      rowIndex: 0,
      today: '2026-01-01',
    })
    return {
      sheet,
      documents: () => JSON.stringify([sheet.getSheet(), templates.templates]),
      texts: () =>
        elements().map(({ source }) => stores.evaluateVariableSource(source, context()).value),
      names: () => elements().map(({ source }) => 'columnName' in source && source.columnName),
      statuses: () => check?.result.value.results.map(({ result }) => result.status),
    }
  }

  it.runIf(brand === 'norlune')('doubts a letter under which another sheet has a header', () => {
    const { sheet, names, statuses } = openLabel((binding) => ({
      ...affixes,
      ...binding,
      mode: 'column',
    }))
    sheet.setColumnName(2, '色')
    expect([names(), statuses()]).toEqual([
      ['色', '价'],
      ['byColumn', 'byColumn'],
    ])
    sheet.importRows('overwrite', ['货号', '价', '码', '价'], [['K2', '5', 'M', '7']])
    expect([names(), statuses()]).toEqual([
      ['色', '价'],
      ['byKey', 'byColumn'],
    ])
  })

  describe.each(Object.entries(holders))('a %s', (_, sourceFor) => {
    it.each(changes)('reads its column or says that it is lost after $name', (example) => {
      const { sheet, documents, texts, statuses } = openLabel(sourceFor)
      const before = documents()
      example.change(sheet)
      const lost = statuses()?.map((status) => status === 'lost')
      expect([texts(), lost]).toEqual([example.texts, example.texts.map((text) => text === '')])
      const after = documents()
      for (let round = 0; round < 2; round++) {
        void sheet.undo()
        expect(documents()).toBe(before)
        void sheet.redo()
        expect(documents()).toBe(after)
      }
    })
  })
})
