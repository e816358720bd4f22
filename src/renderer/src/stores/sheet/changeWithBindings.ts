import type { ColumnKeyRemap } from '@/core/templates/columnKeyRemap'
import { useTemplateStore } from '@/stores/template/templateStore'
import type { MoveKey } from './sheetContract'

interface ColumnChange {
  readonly change: () => void
  /** Without it the keys stay. */
  readonly moveKey?: MoveKey
}

/** A change of the sheet's columns and its way back, on both of which all templates follow. */
export function changeWithBindings(forward: ColumnChange, back: ColumnChange) {
  let remap: ColumnKeyRemap | null = null

  function step({ change, moveKey }: ColumnChange): void {
    const templates = useTemplateStore()
    const mapKey = (key: string) => (moveKey ? (moveKey(key) ?? '') : key)
    remap = remap
      ? templates.restoreColumnKeys(remap, mapKey, change)
      : templates.remapColumnKeys(mapKey, change)
  }

  return { do: () => step(forward), undo: () => step(back) }
}
