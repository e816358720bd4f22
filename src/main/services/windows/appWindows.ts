import { createMainWindows } from './mainWindow'
import { createPreviewWindows } from './previewWindow'
import type { AppWindows, WindowServices } from './windowContract'

export function createAppWindows(services: WindowServices): AppWindows {
  return { ...createMainWindows(services), ...createPreviewWindows(services) }
}
