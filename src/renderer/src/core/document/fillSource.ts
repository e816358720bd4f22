/*
 * Completes the source of a value with the fields that its mode needs. Sources nest: a concat
 * source holds parts, and a variable part holds a source again, so the two fill functions call
 * each other. The depth passed along ends that recursion.
 */
import { isRecord } from './jsonRecord'
import { mergeDefaults } from './recordFill'
import type { SourceMode } from './records'
import { isSourceMode, MAX_SOURCE_DEPTH } from './sourceModes'

const AFFIXES = { mode: 'static', prefix: '', suffix: '', emptyBehavior: 'blank' }
const COLUMN_REF = { columnKey: '', columnName: '' }

/** Fresh lists and records each time: two sources must never share one. */
function ownFields(mode: SourceMode): object {
  switch (mode) {
    case 'static':
      return { value: '' }
    case 'column':
      return COLUMN_REF
    case 'serial':
      return { start: 1, step: 1, padLength: 0, increment: 'piece', ...COLUMN_REF }
    case 'date':
      return { format: 'YYYY-MM-DD', offsetDays: 0, ...COLUMN_REF }
    case 'batch':
      return { value: '', ...COLUMN_REF }
    case 'concat':
      return { parts: [], ...COLUMN_REF }
    case 'lookup':
      return { ...COLUMN_REF, mapping: {}, fallback: 'original' }
    case 'price':
      return { ...COLUMN_REF, decimals: 2, thousandsSeparator: false }
  }
}

export function fillSource(source: unknown, depth = 0): unknown {
  // The check refuses what is nested deeper; a hostile file could exhaust the stack here.
  if (depth > MAX_SOURCE_DEPTH) return source
  // What is no record or names an unknown mode is filled with the fields of a static source.
  const mode = isRecord(source) && isSourceMode(source.mode) ? source.mode : 'static'
  const filled = mergeDefaults(source, { ...AFFIXES, ...ownFields(mode) })
  // Only a concat source with a real list has parts to go through; all else is finished here.
  if (!isRecord(filled) || filled.mode !== 'concat' || !Array.isArray(filled.parts)) return filled
  return { ...filled, parts: filled.parts.map((part: unknown) => fillPart(part, depth)) }
}

function fillPart(part: unknown, depth: number): unknown {
  if (!isRecord(part)) return part
  switch (part.kind) {
    case 'text':
      return mergeDefaults(part, { value: '' })
    case 'column':
      return mergeDefaults(part, COLUMN_REF)
    case 'variable':
      // Only this step goes a level deeper; text and column parts hold no source.
      return { ...part, source: fillSource(part.source, depth + 1) }
    default:
      return part
  }
}
