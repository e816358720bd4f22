import type { ShellMessage } from './pageMessages'

/** From here on it is faster to carry a text beside its message than to escape it character by character. */
const LONG_TEXT = 100_000

/** Both sides keep texts in this form: copying one is all there is to do. */
export const TEXT_FILE_ENCODING = 'utf-16le'

/** Where a text belongs in the message that came without it. */
type Place = readonly string[]

export type ShortMessage = ShellMessage & { leftOut?: Place[] }

/** Searches no lists: they hold thousands of rows, and hardly ever such a text. */
export function leaveOutLongTexts(message: ShellMessage): { short: ShortMessage; texts: string[] } {
  const texts: string[] = []
  const leftOut: Place[] = []

  function shorten<T>(value: T, place: Place): T {
    if (isLong(value)) {
      texts.push(value)
      leftOut.push(place)
      return '' as T
    }
    if (!isRecord(value)) return value
    const found = texts.length
    const members = Object.entries(value).map(([name, member]) => [
      name,
      shorten(member, [...place, name]),
    ])
    return texts.length === found ? value : Object.fromEntries(members)
  }

  const short = shorten(message, [])
  return texts.length === 0 ? { short: message, texts } : { short: { ...short, leftOut }, texts }
}

export function putTextsBack(message: ShortMessage, texts: readonly string[]): ShellMessage {
  message.leftOut?.forEach((place, index) => {
    const record = place
      .slice(0, -1)
      .reduce<unknown>((value, name) => isRecord(value) && value[name], message)
    const name = place.at(-1)
    if (isRecord(record) && name !== undefined) record[name] = texts[index]
  })
  return message
}

/** A half character would not outlast its way through a file. */
function isLong(value: unknown): value is string {
  return typeof value === 'string' && value.length >= LONG_TEXT && value.isWellFormed()
}

function isRecord(value: unknown): value is Record<string, unknown> {
  const isObject = typeof value === 'object' && value !== null
  return isObject && !Array.isArray(value) && !(value instanceof Uint8Array)
}
