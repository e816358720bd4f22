import type { BuiltinPresetKey, PermissionPresetSummary } from '@contract/index'
import { scene } from '@/config/scene'
import { cutText } from '@/core/cutText'

export type WorkLocation = 'office' | 'warehouse' | 'factory'

/** In UTF-16 units, as the service counts them. */
export const MAX_PRESET_NAME_LENGTH = 30

const PRESET_OF_LOCATION: Record<WorkLocation, BuiltinPresetKey> = {
  office: 'designer',
  warehouse: 'warehouse_printer',
  factory: 'factory_printer',
}

export function recommendedPreset(
  presets: readonly PermissionPresetSummary[],
  location: WorkLocation,
): PermissionPresetSummary | undefined {
  return presets.find(({ builtinKey }) => builtinKey === PRESET_OF_LOCATION[location])
}

export function presetCanDelete({ kind, memberCount }: PermissionPresetSummary): boolean {
  return kind === 'custom' && memberCount === 0
}

/** The source's name gives way to the ending, and never by half a character. */
export function proposedCopyName(sourceName: string): string {
  const { copiedName } = scene.cloud.permissions.presets
  const room = MAX_PRESET_NAME_LENGTH - copiedName('').length
  return copiedName(cutText(sourceName, room))
}
