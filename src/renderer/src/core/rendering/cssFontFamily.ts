/**
 * A font's name as a CSS string. Templates come from other people: a quote, a backslash or a line
 * break in the name would end the string and let the rest of it restyle the label.
 */
export function cssFontFamily(name: string): string {
  return `'${name.replace(/["';<>\\\n\r\f]/g, '')}'`
}
