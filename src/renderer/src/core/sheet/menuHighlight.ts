interface MenuLine {
  readonly type: 'command' | 'separator'
  readonly disabled?: boolean
}

/**
 * The next enabled command in the direction of an arrow key, round the end of the menu. From -1, no
 * entry, the first step up begins at the entry before the last.
 */
export function stepHighlight(
  entries: readonly MenuLine[],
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
