/*
 * Shape tests for the values exchanged about a planned print start and the concerns shown for it.
 * They look just deep enough to tell these values from others.
 */
import { isRecord } from '@/core/document/jsonRecord'
import type { Events } from '../contract'
import type { ConcernChoice, PlannedStart, ShownConcern } from '../records'
import { isFilledText } from './payloads'

/**
 * The id must be a number beside the start itself.
 */
export function isAskedStart(value: unknown): value is Events['preview:onConcernsWanted'] {
  return isRecord(value) && typeof value.id === 'number' && isPlannedStart(value.start)
}

/** Our own pages made it: the test only keeps out what is something else. */
export function isPlannedStart(value: unknown): value is PlannedStart {
  return isRecord(value) && isRecord(value.source) && Array.isArray(value.source.rows)
}

/**
 * An empty list passes: having no concerns is a valid answer.
 */
export function isConcernList(value: unknown): value is ShownConcern[] {
  return (
    Array.isArray(value) &&
    value.every((concern) => isRecord(concern) && isFilledText(concern.text))
  )
}

export function isConcernChoice(value: unknown): value is ConcernChoice {
  return isRecord(value) && typeof value.concernId === 'string' && typeof value.action === 'number'
}
