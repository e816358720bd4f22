/*
 * Checks where an element's content comes from. A source is checked against the rules for all
 * modes, then against those of its own mode, and a concat source also part by part. A variable
 * part holds a source itself, so checkPart calls checkSource again, one level deeper, and the
 * depth limit ends the recursion.
 */
import { PART_RULES, RULES_OF_MODE, RULES_OF_PART_KIND, SOURCE_RULES } from './elementRules'
import { checkObject, forEachEntry } from './fieldRules'
import { isRecord, type JsonRecord } from './jsonRecord'
import { isSourceMode, isVariableMode, MAX_SOURCE_DEPTH } from './sourceModes'

/** The fields of a mode that count something. */
const WHOLE_FIELDS = new Map<unknown, string>([
  ['serial', 'padLength'],
  ['date', 'offsetDays'],
  ['price', 'decimals'],
])

export function checkSource(source: unknown, path: string, messages: string[], depth = 0): void {
  // The outermost source has depth 0, so the limit counts the levels below it. Stopping before the
  // content is read keeps deep nesting from exhausting the stack.
  if (depth > MAX_SOURCE_DEPTH) {
    messages.push(`${path} 嵌套超过 ${MAX_SOURCE_DEPTH} 层`)
    return
  }
  if (!checkObject(source, path, SOURCE_RULES, messages)) return
  // RULES_OF_MODE is indexed by the mode next, which needs a known one.
  if (!isSourceMode(source.mode)) return

  checkObject(source, path, RULES_OF_MODE[source.mode], messages)
  checkWholeField(source, path, messages)
  if (source.mode === 'lookup') checkMapping(source.mapping, path, messages)
  if (source.mode === 'concat') {
    forEachEntry(source.parts, `${path}.parts`, messages, (part, partPath) => {
      checkPart(part, partPath, messages, depth)
    })
  }
}

function checkWholeField(source: JsonRecord, path: string, messages: string[]): void {
  const key = WHOLE_FIELDS.get(source.mode)
  // An offset of 1.5 is reported; a value that is no number is not reported here.
  if (key && typeof source[key] === 'number' && !Number.isInteger(source[key])) {
    messages.push(`${path}.${key} 必须是整数`)
  }
}

function checkMapping(mapping: unknown, path: string, messages: string[]): void {
  if (!isRecord(mapping)) return
  for (const [key, replacement] of Object.entries(mapping)) {
    if (typeof replacement !== 'string') {
      // The key is quoted as JSON, so that empty keys and those with spaces or quotes stay
      // readable.
      messages.push(`${path}.mapping[${JSON.stringify(key)}] 必须是 string`)
    }
  }
}

function checkPart(part: unknown, path: string, messages: string[], depth: number): void {
  if (!checkObject(part, path, PART_RULES, messages)) return
  const rules = RULES_OF_PART_KIND.get(part.kind)
  if (rules) checkObject(part, path, rules, messages)
  if (part.kind !== 'variable') return
  // Keeps other modes, concat among them if it is not a variable one, from being checked further
  // inside a part.
  if (isRecord(part.source) && !isVariableMode(part.source.mode)) {
    messages.push(`${path}.source.mode 必须是变量来源`)
    return
  }
  checkSource(part.source, `${path}.source`, messages, depth + 1)
}
