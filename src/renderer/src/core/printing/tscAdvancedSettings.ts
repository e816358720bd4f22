/*
 * Defines the settings of one printer and reads them back from stored data of unknown shape. One
 * table of ranges drives the check of the six numbers, and one list of words drives the seventh
 * field. The map reader applies the single reader to each printer.
 */
import { isRecord } from '../document/jsonRecord'

/** What the user sets for one printer in place of its driver's settings. */
export interface TscAdvancedSettings {
  density: number
  /** Inches per second. */
  speed: number
  /**
   * Shifts may be negative, down to -600, while the reference values below start at 0.
   */
  shiftXDot: number
  shiftYDot: number
  referenceXDot: number
  referenceYDot: number
  mediaHandling: MediaHandling
}

/**
 * The type is derived from this list, so a word added here is accepted by the parser and the
 * compiler alike.
 */
const MEDIA_HANDLING = ['none', 'tear', 'cutter', 'cutter-batch'] as const
export type MediaHandling = (typeof MEDIA_HANDLING)[number]

export const DEFAULT_TSC_ADVANCED_SETTINGS: Readonly<TscAdvancedSettings> = {
  density: 8,
  speed: 4,
  shiftXDot: 0,
  shiftYDot: 0,
  referenceXDot: 0,
  referenceYDot: 0,
  mediaHandling: 'none',
}

/** What the printers accept. */
export const TSC_ADVANCED_RANGES = {
  density: { min: 0, max: 15, step: 1 },
  speed: { min: 1, max: 12, step: 0.5 },
  shiftXDot: { min: -600, max: 600, step: 1 },
  shiftYDot: { min: -600, max: 600, step: 1 },
  referenceXDot: { min: 0, max: 999, step: 1 },
  referenceYDot: { min: 0, max: 999, step: 1 },
} as const

/** One bad field rejects the whole record: half a set of settings would print unlike both. */
export function parseTscAdvancedSettings(value: unknown): TscAdvancedSettings | null {
  if (!isRecord(value)) return null
  const density = numberIn(value, 'density')
  const speed = numberIn(value, 'speed')
  const shiftXDot = numberIn(value, 'shiftXDot')
  const shiftYDot = numberIn(value, 'shiftYDot')
  const referenceXDot = numberIn(value, 'referenceXDot')
  const referenceYDot = numberIn(value, 'referenceYDot')
  const mediaHandling = MEDIA_HANDLING.find((handling) => handling === value.mediaHandling)
  // Compared with null because 0 is a valid density, shift and reference; a test for falsy values
  // would refuse the defaults.
  if (density === null || speed === null || mediaHandling === undefined) return null
  if (shiftXDot === null || shiftYDot === null) return null
  if (referenceXDot === null || referenceYDot === null) return null
  // Built field by field, so that other stored keys are left behind.
  return { density, speed, shiftXDot, shiftYDot, referenceXDot, referenceYDot, mediaHandling }
}

/** Settings by printer name; a bad record leaves the other printers theirs. */
export function parseTscAdvancedSettingsMap(value: unknown): Map<string, TscAdvancedSettings> {
  const settingsByPrinter = new Map<string, TscAdvancedSettings>()
  if (!isRecord(value)) return settingsByPrinter
  for (const [printer, stored] of Object.entries(value)) {
    const settings = parseTscAdvancedSettings(stored)
    // The name is trimmed only for this test. The key keeps its spaces, so a lookup needs the name
    // exactly as it was stored.
    if (printer.trim() !== '' && settings) settingsByPrinter.set(printer, settings)
  }
  return settingsByPrinter
}

function numberIn(
  record: Record<string, unknown>,
  field: keyof typeof TSC_ADVANCED_RANGES,
): number | null {
  const value = record[field]
  const { min, max, step } = TSC_ADVANCED_RANGES[field]
  // A value fits when it is a whole number of steps: speed 4.5 / 0.5 is 9, but 4.25 / 0.5 is 8.5.
  // NaN and infinity fail here too. Steps count from 0, not from min, so a new min should itself
  // be a multiple of its step.
  if (typeof value !== 'number' || !Number.isInteger(value / step)) return null
  return value >= min && value <= max ? value : null
}
