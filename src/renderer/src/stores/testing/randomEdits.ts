import type { ConcatSource, PriceSource } from '@/core/document/records'
import type { ElementPatch } from '@/core/elements/normalizeElement'
import type { SheetStore } from '@/stores/sheet/sheetStore'
import type { useTemplateStore } from '@/stores/template/templateStore'
import type { Random } from '@/testing/seededRandom'

type TemplateStore = ReturnType<typeof useTemplateStore>
/** Each answers something false when it found nothing to do. */
type Edits = (() => unknown)[]

export const COLUMN_NAMES = ['货号', '颜色', '尺码', '数量', '条码', '']
const MAX_ROWS = 20
const MAX_COLUMNS = 7
const MAX_ELEMENTS = 9
const MAX_TEMPLATES = 4

/** Undo steps of the sheet, most of which move or rename its columns. */
export function sheetEdits(sheet: SheetStore, { below, pick, some }: Random): Edits {
  const name = () => pick(COLUMN_NAMES) ?? ''
  const names = () => some(4, name)
  const row = () => below(sheet.totalRows + 1)
  const column = () => below(sheet.columns.length + 1)
  const cell = () => ({ rowIndex: row(), colIndex: column(), value: `${below(9)}` })
  const isLong = () => sheet.totalRows > MAX_ROWS
  const isWide = () => sheet.columns.length > MAX_COLUMNS
  return [
    () => sheet.setColumnName(column(), name()),
    () => sheet.pasteRegion(some(3, cell), isLong() ? 0 : below(3), [{ ...cell(), value: name() }]),
    () =>
      !isWide() &&
      sheet.pasteColumns(
        names().map((value, colIndex) => ({ colIndex, value })),
        isLong() ? [] : some(3, cell),
      ),
    () => sheet.importRows(isLong() || isWide() ? 'overwrite' : 'append', names(), some(3, names)),
    () => sheet.importRows('overwrite', names(), some(3, names)),
    () => !isWide() && sheet.insertColumns(column(), 1 + below(2)),
    () => {
      const place = { rowIndex: row(), colIndex: sheet.columns.length }
      return !isWide() && !isLong() && sheet.writeBeside('', [{ ...place, value: name() }])
    },
    () => sheet.deleteColumns(some(2, column)),
    () => !isLong() && sheet.insertRows(row(), 1 + below(2)),
    () => sheet.deleteRows(some(2, row)),
    () => sheet.sortRows(column(), 'asc'),
  ]
}

/** Undo steps of the designer, most of which bind elements to columns or carry bindings on. */
export function templateEdits(
  templates: TemplateStore,
  sheet: SheetStore,
  { below, pick }: Random,
): Edits {
  const elements = () => templates.activeTemplate?.elements ?? []
  const id = () => pick(elements())?.id ?? ''
  const ids = () => elements().flatMap((element) => (below(3) === 0 ? [element.id] : []))
  const isFull = () => elements().length > MAX_ELEMENTS
  const column = () => {
    const { key, name } = pick(sheet.columns) ?? { key: '', name: '' }
    return { columnKey: key, columnName: name }
  }
  const affixes = { prefix: '', suffix: '', emptyBehavior: 'blank' } as const
  const price = (): PriceSource => ({
    ...affixes,
    ...column(),
    mode: 'price',
    decimals: 2,
    thousandsSeparator: false,
  })
  const joined = (): Partial<ConcatSource> => ({
    mode: 'concat',
    columnKey: '',
    columnName: '',
    parts: [
      { kind: 'column', ...column() },
      { kind: 'variable', source: price() },
    ],
  })
  let bindings = 0
  // The prefix tells which binding an element has, whatever else happens to the element.
  const bind = (source: ElementPatch['source']) =>
    templates.updateElement(
      id(),
      { source: { ...source, prefix: `${++bindings}` } },
      { mergeable: false },
    )
  return [
    () => !isFull() && templates.addElement('field', 1, 1, { columnBinding: column() }),
    () => bind(column()),
    () => bind(joined()),
    () => templates.moveElements(ids(), below(9), 1, 'nudge'),
    () => templates.removeElements([id()]),
    () => !isFull() && templates.duplicateElements(ids()),
    () => templates.templates.length < MAX_TEMPLATES && templates.createTemplate('新'),
    () => templates.deleteTemplate(pick(templates.templates)?.id ?? ''),
  ]
}

/** What is no undo step, but must last through those of others. */
export function choices(
  templates: TemplateStore,
  sheet: SheetStore,
  { below, pick, some }: Random,
): Edits {
  const row = () => 2 + below(sheet.totalRows + 1)
  const columnKey = () => pick(sheet.columns)?.key ?? null
  const text = () => pick(COLUMN_NAMES) ?? ''
  return [
    () => sheet.setQtyColumn(columnKey()),
    () => sheet.setPrintConfig({ ...sheet.printConfig, barcodeColumnKey: columnKey() }),
    () => sheet.setPrintRange(pick(['all', 'rows', 'checked']) ?? 'all', row(), row()),
    () => sheet.setFrozenColumnCount(below(sheet.columns.length + 1)),
    () => sheet.appendRows([{ id: crypto.randomUUID(), checked: true, cells: some(4, text) }]),
    () => templates.setActiveTemplate(pick(templates.templates)?.id ?? ''),
  ]
}
