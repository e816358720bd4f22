import type {
  PlannedStart,
  PreviewSnapshot,
  PreviewUpdateFailure,
  SettleRequest,
  ShownConcern,
} from '@bridge/records'
import type { DesktopShell, ShellWindow } from '@shell/desktopShell'
import type { LogService } from '../log/logService'
import type { SettingsStore } from '../settings/settingsStore'
import type { TaskAnswer } from './mainPageTasks'
import type { ProgramPage } from './programPage'

export interface WindowServices {
  shell: DesktopShell
  settings: SettingsStore
  log: LogService
  page: ProgramPage
  bridgeScript: string
  /** The main window's page can take files now. */
  onProjectReady: () => void
  /** It can write nothing any more, in whichever way it ended. */
  onMainPageGone: () => void
  /** The next start goes without the file of the page that hangs. */
  forgetFile: () => Promise<void>
}

export interface AppWindows {
  createMainWindow: () => ShellWindow
  /** Null when it was never opened or is closed. */
  getMainWindow: () => ShellWindow | null
  /** The main window while its page has a project, else null. */
  getReadyMainWindow: () => ShellWindow | null
  /** Its page has agreed to the close. */
  isMainWindowClosing: () => boolean
  /** The page has its project: from now on it is asked before the window closes. */
  enableProjectCloseGuard: () => void
  /** The page agrees to the close. */
  completeProjectClose: () => void
  /** There is one at most: a second call brings it to the front. */
  openPreviewWindow: () => ShellWindow
  getPreviewWindow: () => ShellWindow | null
  /** Does not wait for a job. */
  closePreviewWindow: () => void
  /** Stops the job that the preview prints, if any, and settles when it is reported. */
  endPreviewJob: () => Promise<void>
  /** While it prints, the page is asked before the user's close, so that it can report its job. */
  setPreviewPrinting: (isPrinting: boolean) => void
  /** The latest snapshot outlives the preview window: the next one starts with it. */
  cachePreviewData: (snapshot: PreviewSnapshot) => void
  /**
   * Before an account or a right goes that nobody can hold on to: the pages take in what is being
   * typed and write the backup. Settles within a few seconds in any case.
   */
  settleWork: (options: Pick<SettleRequest, 'endsJobs'>) => Promise<void>
  /**
   * Sees to it that the preview window has been told all that it shows of the project. Only the main
   * window's page knows that. Null: it has been.
   */
  updatePreview: () => Promise<PreviewUpdateFailure | null>
  /** What that page has to ask the user before the preview window prints. Null: it does not answer. */
  findConcerns: (start: PlannedStart) => Promise<readonly ShownConcern[] | null>
  /** To what it was given to do under this id. */
  noteMainPageAnswer: (id: number, answer: TaskAnswer) => void
}
