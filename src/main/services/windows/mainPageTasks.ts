import { once } from 'node:events'
import type { ShellWindow } from '@shell/desktopShell'
import type { AppWindows } from './windowContract'

export type MainPageTasks = ReturnType<typeof createMainPageTasks>

/** What the main process waits for the main window's page to do. */
export function createMainPageTasks(getReadyMainWindow: AppWindows['getReadyMainWindow']) {
  const waiting = new Map<number, (isDone: boolean) => void>()
  let lastId = 0

  /** `tell` hands the page the id to answer under. False: it failed, or there is no page to do it. */
  async function give(tell: (window: ShellWindow, id: number) => void): Promise<boolean> {
    const window = getReadyMainWindow()
    if (!window) return false
    const id = ++lastId
    const gone = new AbortController()
    const answered = new Promise<boolean>((resolve) => {
      waiting.set(id, resolve)
      tell(window, id)
    })
    const ends = ['pageGone', 'closed'].map((end) => once(window, end, gone).then(() => false))
    return Promise.race([answered, ...ends]).finally(() => {
      gone.abort()
      waiting.delete(id)
    })
  }

  return {
    give,
    noteAnswer: (id: number, isDone: boolean) => waiting.get(id)?.(isDone),
  }
}
