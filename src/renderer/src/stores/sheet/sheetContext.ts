import { createEditPolicy } from './editPolicy'
import type {
  ColumnFollower,
  MoveKey,
  SheetStructureChange,
  StructureListener,
} from './sheetContract'
import { createSheetDocument } from './sheetDocument'
import { createSheetHistory } from './sheetHistory'

export type SheetContext = ReturnType<typeof createSheetContext>

/** What the actions of the sheet store work with. */
export function createSheetContext() {
  const document = createSheetDocument()
  const history = createSheetHistory()
  const policy = createEditPolicy(document, history)
  const listeners = new Set<StructureListener>()
  const followers = new Set<ColumnFollower>()

  function onStructureChange(listener: StructureListener): () => void {
    listeners.add(listener)
    return () => listeners.delete(listener)
  }

  /** Last in a step: listeners see the finished sheet. */
  function announce(change: SheetStructureChange): void {
    for (const listener of new Set(listeners)) listener(change)
  }

  function addColumnFollower(follower: ColumnFollower): () => void {
    followers.add(follower)
    return () => followers.delete(follower)
  }

  function followersOfStep(): (moveKey: MoveKey) => void {
    const follows = [...followers].map((follower) => follower())
    return (moveKey) => follows.forEach((follow) => follow(moveKey))
  }

  return {
    document,
    history,
    policy,
    onStructureChange,
    announce,
    addColumnFollower,
    followersOfStep,
  }
}
