/*
 * Joins the main window, the preview and the tasks of the main page into one object. The windows
 * are built first, because the other parts work through their functions.
 */
import { createMainPageTasks } from './mainPageTasks'
import { createMainWindows } from './mainWindow'
import { createPreviewUpdating } from './previewUpdating'
import { createPreviewWindows } from './previewWindow'
import type { AppWindows, WindowServices } from './windowContract'
import { createWorkSettling } from './workSettling'

export function createAppWindows(services: WindowServices): AppWindows {
  const windows = { ...createMainWindows(services), ...createPreviewWindows(services) }
  // Handed over as a function, so a task looks up the ready window when it is asked.
  const tasks = createMainPageTasks(windows.getReadyMainWindow)
  return {
    ...windows,
    ...createWorkSettling(windows, tasks),
    ...createPreviewUpdating(tasks),
    noteMainPageAnswer: tasks.noteAnswer,
  }
}
