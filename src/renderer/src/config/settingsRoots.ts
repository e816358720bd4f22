/** The settings of one computer, by the first part of their keys. */
export const SETTINGS_ROOTS: readonly string[] = [
  'preferences',
  'windowState',
  'recentFiles',
  'lastOpenedFile',
  'labelPresets',
  'splitRatio',
  'hasLaunched',
  'designer',
]
