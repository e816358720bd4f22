import type { SheetMenuEntry } from './sheetMenu'

/** The next enabled command in the direction of an arrow key, round the end of the menu. */
export function stepHighlight(
  entries: readonly SheetMenuEntry[],
  position: number,
  step: 1 | -1,
): number {
  const count = entries.length
  let next = position
  for (let tries = 0; tries < count; tries++) {
    next = (next + step + count) % count
    const entry = entries[next]
    if (entry?.type === 'command' && !entry.disabled) return next
  }
  return position
}
