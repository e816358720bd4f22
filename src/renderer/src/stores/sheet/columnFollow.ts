import { normalizeFrozenColumnCount } from '@/core/document/frozenColumns'
import type { ColumnKeyRemap } from '@/core/templates/columnKeyRemap'
import { useTemplateStore } from '@/stores/template/templateStore'
import type { SheetDocument } from './sheetDocument'

/** Null for a column that is gone. */
type MapKey = (columnKey: string) => string | null

/**
 * What points at columns and moves with them: the chosen ones, the frozen part and the bindings of
 * all templates. The way back keeps what the user has chosen since.
 */
export function columnFollow({ printConfig, frozenColumnCount }: SheetDocument) {
  const templates = useTemplateStore()
  let before = currentPointers()
  let after = before
  let bindings: ColumnKeyRemap | null = null

  function follow(mapKey: MapKey, mapFrozenCount: (count: number) => number): void {
    before = currentPointers()
    after = {
      qtyColumnKey: mapChoice(before.qtyColumnKey, mapKey),
      barcodeColumnKey: mapChoice(before.barcodeColumnKey, mapKey),
      frozenCount: mapFrozenCount(before.frozenCount),
    }
    point(after)
    bindings = templates.remapColumnKeys((key) => mapKey(key) ?? '')
  }

  function followBack(inverseKey: MapKey, columnCount: number): void {
    const now = currentPointers()
    const choiceBack = (column: 'qtyColumnKey' | 'barcodeColumnKey') =>
      now[column] === after[column] ? before[column] : mapChoice(now[column], inverseKey)
    const frozenCount = now.frozenCount === after.frozenCount ? before.frozenCount : now.frozenCount
    point({
      qtyColumnKey: choiceBack('qtyColumnKey'),
      barcodeColumnKey: choiceBack('barcodeColumnKey'),
      frozenCount: normalizeFrozenColumnCount(frozenCount, columnCount),
    })
    if (bindings) templates.restoreColumnKeys(bindings, (key) => inverseKey(key) ?? '')
  }

  function currentPointers() {
    const { qtyColumnKey, barcodeColumnKey } = printConfig.value
    return { qtyColumnKey, barcodeColumnKey, frozenCount: frozenColumnCount.value }
  }

  function point({ frozenCount, ...choices }: ReturnType<typeof currentPointers>): void {
    printConfig.value = { ...printConfig.value, ...choices }
    frozenColumnCount.value = frozenCount
  }

  return { follow, followBack }
}

function mapChoice(columnKey: string | null, mapKey: MapKey): string | null {
  return columnKey === null ? null : mapKey(columnKey)
}
