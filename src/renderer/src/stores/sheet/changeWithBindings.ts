import type { FindMove } from '@/core/sheet/data/columnMoves'
import { bindingFollower } from '@/core/templates/bindingFollower'
import type { ColumnKeyRemap } from '@/core/templates/columnKeyRemap'
import { useTemplateStore } from '@/stores/template/templateStore'
import type { SheetDocument } from './sheetDocument'

interface ColumnChange {
  readonly change: () => void
  readonly findMove: FindMove
}

/** A change of the sheet's columns and its way back, on both of which all templates follow. */
export function changeWithBindings(
  { columns }: SheetDocument,
  forward: ColumnChange,
  back: ColumnChange,
) {
  let remap: ColumnKeyRemap | null = null

  function step({ change, findMove }: ColumnChange): void {
    const templates = useTemplateStore()
    const columnsBefore = columns.value
    const changeColumns = () => {
      change()
      const move = findMove(columnsBefore, columns.value)
      return bindingFollower(columnsBefore, columns.value, move)
    }
    remap = remap
      ? templates.restoreColumnKeys(remap, changeColumns)
      : templates.remapColumnKeys(changeColumns)
  }

  return { do: () => step(forward), undo: () => step(back) }
}
