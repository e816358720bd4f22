/** Blanks of every kind, line breaks, control characters and marks without a width. */
const HIDDEN = /[\s\p{Cc}\p{Cf}]/u

/** The text without what nobody sees at its ends: codes in a file often end in a tab. */
export function withoutHiddenEnds(text: string): string {
  let [start, end] = [0, text.length]
  while (start < end && HIDDEN.test(text.charAt(start))) start += 1
  while (end > start && HIDDEN.test(text.charAt(end - 1))) end -= 1
  return text.slice(start, end)
}

/** As people and their programs write that a cell of a sum line has nothing to say. */
export function saysNothing(text: string): boolean {
  return /^[-–—/]*$/.test(withoutHiddenEnds(text))
}

export function isBlank(text: string): boolean {
  return withoutHiddenEnds(text) === ''
}
