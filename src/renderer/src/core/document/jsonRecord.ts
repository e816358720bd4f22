/** Several times as deep as variables may nest. */
const MAX_DEPTH = 500

/** A parsed JSON object whose keys nobody has checked yet. */
export type JsonRecord = Record<string, unknown>

export function isRecord(value: unknown): value is JsonRecord {
  return typeof value === 'object' && value !== null && !Array.isArray(value)
}

/**
 * For texts from outside; throws a `SyntaxError`. What nests millions of levels deep would keep the
 * parser busy for minutes, and a project that holds it could never be written again.
 */
export function readJson(text: string): unknown {
  if (nestsTooDeep(text)) throw new SyntaxError(`JSON nests more than ${MAX_DEPTH} levels deep`)
  return JSON.parse(text)
}

/** Null for a text that is no JSON. */
export function parseJson(text: string): unknown {
  try {
    return readJson(text)
  } catch {
    return null
  }
}

function nestsTooDeep(text: string): boolean {
  let depth = 0
  for (let at = 0; at < text.length; at++) {
    const character = text[at]
    if (character === '"') at = endOfString(text, at)
    else if (character === '[' || character === '{') depth++
    else if (character === ']' || character === '}') depth--
    if (depth > MAX_DEPTH) return true
  }
  return false
}

/** Where the string ends that begins here. */
function endOfString(text: string, start: number): number {
  let end = start
  do {
    end = text.indexOf('"', end + 1)
    if (end < 0) return text.length
  } while (isEscaped(text, end))
  return end
}

function isEscaped(text: string, at: number): boolean {
  let slashes = 0
  while (text[at - slashes - 1] === '\\') slashes++
  return slashes % 2 === 1
}
