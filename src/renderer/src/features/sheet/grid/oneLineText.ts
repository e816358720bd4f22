/** A text for a field of one line, which would drop its line breaks: a sign stands for each. */
export interface OneLineText {
  readonly shown: string
  readonly sign: string
  /** The field's text with line breaks again, where their signs were left standing. */
  readonly restore: (edited: string) => string
}

const LINE_BREAKS = /\r\n|\r|\n/g
const SIGNS = ['↵', '¶', '␤', '␊']

export function toOneLine(text: string): OneLineText {
  const [lineBreak = '\n'] = text.match(LINE_BREAKS) ?? []
  const sign = SIGNS.find((candidate) => !text.includes(candidate)) ?? '\u2028'
  return {
    shown: text.replace(LINE_BREAKS, sign),
    sign,
    restore: (edited) => edited.replaceAll(sign, lineBreak),
  }
}

/** For what has no line breaks yet. */
export const NEW_TEXT = toOneLine('')
