/** The entries of the menu bar and of the account menu. */
export type MenuItem<Action extends string> = CommandItem<Action> | SeparatorItem

interface CommandItem<Action extends string> {
  readonly kind: 'command'
  /** Also the key of its label and of its shortcut's text. */
  readonly action: Action
  readonly checkable: boolean
}

export interface SeparatorItem {
  readonly kind: 'separator'
}

export function command<Action extends string>(
  action: Action,
  { checkable = false } = {},
): CommandItem<Action> {
  return { kind: 'command', action, checkable }
}

export function separator(): SeparatorItem {
  return { kind: 'separator' }
}

/** After entries were hidden: no line at either end, and none right after another. */
export function tidySeparators<Item extends { readonly kind: string }>(
  items: readonly Item[],
): Item[] {
  const isEntry = (item: Item | undefined) => item !== undefined && item.kind !== 'separator'
  const kept = items.filter((item, index) => isEntry(item) || isEntry(items[index - 1]))
  return isEntry(kept.at(-1)) ? kept : kept.slice(0, -1)
}
