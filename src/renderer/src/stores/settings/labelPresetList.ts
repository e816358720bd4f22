/*
 * Keeps the label presets, where a change shows only after it has been written. Saving and
 * deleting both build a new array and pass it to setOnceWritten, so a failed write leaves the list
 * as it was.
 */
import {
  isValidLabelPreset,
  parseLabelPresets,
  type LabelPreset,
} from '@/core/document/labelPresets'
import { PREFERENCE_KEYS } from '@/core/preferenceKeys'
import { createPreference } from './preference'

/** A size that cannot be printed answers `emptyName` as well. */
type LabelPresetSaveResult = 'ok' | 'emptyName' | 'duplicate' | 'writeFailed'

export function labelPresetList() {
  const presets = createPreference<readonly LabelPreset[]>(
    PREFERENCE_KEYS.labelPresets,
    parseLabelPresets,
  )

  async function saveLabelPreset(
    name: string,
    width: number,
    height: number,
  ): Promise<LabelPresetSaveResult> {
    const preset = { name: name.trim(), width, height }
    if (preset.name === '' || !isValidLabelPreset(preset)) return 'emptyName'
    // Names compare exactly once trimmed: ' tag ' clashes with 'tag', while 'Tag' is another
    // preset.
    if (presets.value.value.some((other) => other.name === preset.name)) return 'duplicate'
    return (await presets.setOnceWritten([...presets.value.value, preset])) ? 'ok' : 'writeFailed'
  }

  async function deleteLabelPreset(index: number): Promise<boolean> {
    // An index of -1 has no entry and stops here; toSpliced would count it from the end and drop
    // the last preset.
    if (!presets.value.value[index]) return false
    return presets.setOnceWritten(presets.value.value.toSpliced(index, 1))
  }

  return {
    stored: [presets],
    offered: { labelPresets: presets.value, saveLabelPreset, deleteLabelPreset },
  }
}
