import { clamp } from '@/core/clamp'

export type ContextMenuEntry<Action extends string = string> =
  | {
      readonly type: 'command'
      readonly label: string
      readonly action: Action
      readonly disabled: boolean
      /** Shown at the right; empty for none. */
      readonly shortcut: string
    }
  | { readonly type: 'separator' }

/** Along one axis: on the other side of the pointer when the menu would pass the window's edge. */
export function placeAlong(pointer: number, menuLength: number, windowLength: number): number {
  if (pointer + menuLength <= windowLength) return pointer
  return clamp(pointer - menuLength, 0, windowLength - menuLength)
}

/** The position of the highlight before any key. */
export const NO_ENTRY = -1

/** Where an arrow key takes the highlight. */
export type HighlightStep = (
  entries: readonly ContextMenuEntry[],
  current: number,
  direction: 1 | -1,
) => number

/** The next command that can be chosen, wrapping at either end; `current` stays when there is none. */
export const nextCommand: HighlightStep = (entries, current, direction) => {
  const choosable = entries.flatMap((entry, index) =>
    entry.type === 'command' && !entry.disabled ? [index] : [],
  )
  const ahead = choosable.filter((index) => (index - current) * direction > 0)
  const nearest = direction === 1 ? (ahead[0] ?? choosable[0]) : (ahead.at(-1) ?? choosable.at(-1))
  return nearest ?? current
}
