import { appConfig } from '@/config/appConfig'
import { printRules } from '@/config/printRules'
import { scene } from '@/config/scene'
import { isRecord } from './jsonRecord'

/** Settings key of the user's own label sizes, the oldest first. */
export const LABEL_PRESETS_KEY = 'labelPresets'

/** In millimetres. */
export interface LabelSize {
  readonly width: number
  readonly height: number
}

export interface LabelPreset extends LabelSize {
  readonly name: string
}

/** Sizes that the printer cannot print are skipped; a preset without a name is called by its place. */
export function parseLabelPresets(stored: unknown): LabelPreset[] {
  if (!Array.isArray(stored)) return []
  return stored.flatMap((entry: unknown, index) => {
    if (!isRecord(entry)) return []
    const { name, width, height } = entry
    if (typeof width !== 'number' || typeof height !== 'number') return []
    if (!isValidLabelPreset({ width, height })) return []
    const givenName = typeof name === 'string' ? name.trim() : ''
    return [
      { name: givenName || scene.newProjectDialog.presetFallbackName(index + 1), width, height },
    ]
  })
}

export function isValidLabelPreset({ width, height }: LabelSize): boolean {
  const { minMm, maxHeightMm } = appConfig.labelSize
  return isWithin(width, minMm, printRules.maxLabelWidthMm) && isWithin(height, minMm, maxHeightMm)
}

function isWithin(value: number, min: number, max: number): boolean {
  return Number.isFinite(value) && value >= min && value <= max
}
