/** The options of a list or a row of buttons, in the order of `values`. */
export function namedOptions<Value extends string>(
  values: readonly Value[],
  names: Readonly<Record<Value, string>>,
) {
  return values.map((value) => ({ value, label: names[value] }))
}
