/** The name itself while it is free, else with the first free number behind it. */
export function uniqueTemplateName(
  name: string,
  existing: readonly { readonly name: string }[],
): string {
  const taken = new Set(existing.map((template) => template.name))
  let candidate = name
  for (let number = 2; taken.has(candidate); number++) candidate = `${name} ${number}`
  return candidate
}
