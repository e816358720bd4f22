import { createEditPolicy } from './editPolicy'
import type { SheetStructureChange, StructureListener } from './sheetContract'
import { createSheetDocument } from './sheetDocument'
import { createSheetHistory } from './sheetHistory'

export type SheetContext = ReturnType<typeof createSheetContext>

/** What the actions of the sheet store work with. */
export function createSheetContext() {
  const document = createSheetDocument()
  const history = createSheetHistory()
  const policy = createEditPolicy(document, history)
  const listeners = new Set<StructureListener>()

  function onStructureChange(listener: StructureListener): () => void {
    listeners.add(listener)
    return () => listeners.delete(listener)
  }

  /** Last in a step: listeners see the finished sheet. */
  function announce(change: SheetStructureChange): void {
    for (const listener of new Set(listeners)) listener(change)
  }

  return { document, history, policy, onStructureChange, announce }
}
