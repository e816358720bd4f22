import { createMainWindows } from './mainWindow'
import { createPreviewWindows } from './previewWindow'
import type { AppWindows, WindowServices } from './windowContract'
import { createWorkSettling } from './workSettling'

export function createAppWindows(services: WindowServices): AppWindows {
  const windows = { ...createMainWindows(services), ...createPreviewWindows(services) }
  return { ...windows, ...createWorkSettling(windows) }
}
