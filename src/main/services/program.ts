import type { DesktopShell } from '@shell/desktopShell'
import type { AutosaveService } from './autosave/autosaveService'
import type { Guards } from './cloud/fileGuards'
import type { Cloud } from './cloud/openCloud'
import type { FileService } from './files/fileService'
import type { LogService } from './log/logService'
import type { PrintWindows } from './printing/pool/printWindows'
import type { PrintJobs } from './printJobs/printJobs'
import type { UpdateBoundFile } from './productData/boundFiles/boundFileHandlers'
import type { ExportService, PrintService } from './requests/printServices'
import type { SettingsStore } from './settings/settingsStore'
import type { OpenRequests } from './startup/openRequests'
import type { UpdateService } from './updates/updateService'
import type { AppWindows } from './windows/windowContract'

/** The services of one run. The start-up makes them; the request handlers put them to work. */
export interface Program {
  readonly shell: DesktopShell
  readonly log: LogService
  readonly settings: SettingsStore
  readonly files: FileService
  readonly autosave: AutosaveService
  readonly windows: AppWindows
  readonly updates: UpdateService
  readonly openRequests: OpenRequests
  /** The first call loads its code and chooses its backend. */
  readonly cloud: () => Promise<Cloud>
  readonly guards: Guards
  readonly print: PrintService
  readonly printJobs: PrintJobs
  readonly export: ExportService
  readonly printWindows: PrintWindows
  readonly updateBoundFile: UpdateBoundFile
}
