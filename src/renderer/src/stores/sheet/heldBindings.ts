import type { ColumnKeyRemap } from '@/core/templates/columnKeyRemap'
import { useTemplateStore } from '@/stores/template/templateStore'

interface ColumnChange {
  readonly apply: () => void
  readonly revert: () => void
}

/**
 * A change of the sheet's columns during which no binding check runs. The check after it may let
 * elements follow a column to another key; the way back starts with giving them back their keys.
 */
export function holdingBindings({ apply, revert }: ColumnChange) {
  let followed: ColumnKeyRemap | null = null

  function step(change: () => void): void {
    const templates = useTemplateStore()
    followed = templates.holdBindingChecks(() => {
      if (followed) templates.restoreColumnKeys(followed, (key) => key)
      change()
    })
  }

  return { do: () => step(apply), undo: () => step(revert) }
}
