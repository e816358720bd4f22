export interface Choice {
  value: string
  label: string
}

/** The entries of a select. `noneLabel` leads them with the empty value. */
export function choicesOf(
  items: readonly { id: string; name: string }[],
  noneLabel?: string,
): Choice[] {
  const choices = items.map(({ id, name }) => ({ value: id, label: name }))
  return noneLabel ? [{ value: '', label: noneLabel }, ...choices] : choices
}

export function labelledChoices(labels: Readonly<Record<string, string>>): Choice[] {
  return Object.entries(labels).map(([value, label]) => ({ value, label }))
}

/** The ticked ones after a box has changed; a new one comes last. */
export function withTick<Item>(ticked: readonly Item[], item: Item, isOn: boolean): Item[] {
  return isOn ? [...new Set([...ticked, item])] : ticked.filter((other) => other !== item)
}
