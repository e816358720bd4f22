import { once } from 'node:events'
import type { ShellWindow } from '@shell/desktopShell'
import type { AppWindows } from './windowContract'

export type MainPageTasks = ReturnType<typeof createMainPageTasks>

/** Not done: it failed, or there is no page to do it. */
export interface TaskAnswer {
  readonly isDone: boolean
  readonly answer?: unknown
}

const FAILED: TaskAnswer = { isDone: false }

/** What the main process waits for the main window's page to do. */
export function createMainPageTasks(getReadyMainWindow: AppWindows['getReadyMainWindow']) {
  const waiting = new Map<number, (answer: TaskAnswer) => void>()
  let lastId = 0

  /** `tell` hands the page the id to answer under. */
  async function ask(tell: (window: ShellWindow, id: number) => void): Promise<TaskAnswer> {
    const window = getReadyMainWindow()
    if (!window) return FAILED
    const id = ++lastId
    const gone = new AbortController()
    const answered = new Promise<TaskAnswer>((resolve) => {
      waiting.set(id, resolve)
      tell(window, id)
    })
    const ends = ['pageGone', 'closed'].map((end) => once(window, end, gone).then(() => FAILED))
    return Promise.race([answered, ...ends]).finally(() => {
      gone.abort()
      waiting.delete(id)
    })
  }

  return {
    ask,
    /** For a task without an answer of its own. */
    give: async (tell: Parameters<typeof ask>[0]) => (await ask(tell)).isDone,
    noteAnswer: (id: number, answer: TaskAnswer) => waiting.get(id)?.(answer),
  }
}
