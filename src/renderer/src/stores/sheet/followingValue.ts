/**
 * For a value that moves at every do, undo and redo of one step. Untouched since the last time it
 * returns to what it was before; one that the user has changed moves on from there.
 */
export function followingValue<T>(isSame: (left: T, right: T) => boolean = Object.is) {
  let lastMove: { from: T; to: T } | null = null

  return function follow(now: T, move: (value: T) => T): T {
    const next = lastMove && isSame(now, lastMove.to) ? lastMove.from : move(now)
    lastMove = { from: now, to: next }
    return next
  }
}
