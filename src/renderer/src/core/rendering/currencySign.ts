const SIGN = String.raw`(?:[A-Z]{0,2}\p{Sc}|RMB|CNY|元)`
const PRICE = new RegExp(String.raw`^(?:(${SIGN})\s*)?([+-]?[0-9][0-9.,]*)(?:\s*(${SIGN}))?$`, 'u')
const SIGN_AT_END = new RegExp(String.raw`${SIGN}\s*$`, 'u')
const SIGN_AT_START = new RegExp(String.raw`^\s*${SIGN}`, 'u')

/** The text with its number in another form, be it 59, ¥ 59 or 59元; unchanged when it is no price. */
export function withNumber(text: string, format: (number: string) => string | null): string {
  const [, before = '', number = text, after = ''] = PRICE.exec(text.trim()) ?? []
  const formatted = format(number)
  return formatted === null ? text : before + formatted + after
}

/** A price with a sign of its own needs no other beside it. */
export function joinAffixes(prefix: string, content: string, suffix: string): string {
  const [, before, , after] = PRICE.exec(content.trim()) ?? []
  return before || after
    ? prefix.replace(SIGN_AT_END, '') + content + suffix.replace(SIGN_AT_START, '')
    : prefix + content + suffix
}
