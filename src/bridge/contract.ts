import type { ShortContent } from '@/core/document/shortContent'
import type { PageSizeMicrons } from '@/core/printing/pageSize'
import type { BoundFileChanges } from '@/core/productData/boundFileChanges'
import type { BoundFilePlan } from '@/core/productData/boundFileText'
import type { UpdateStatus } from '@/core/updateStatus'
import type { CloudEvents, CloudRequests } from './cloud/cloudChannels'
import type {
  DataSourceCheckResult,
  DataSourceLoginResult,
  DataSourceStatus,
  DataSourceSyncResult,
  ProductQueryResult,
} from './dataSourceRecords'
import type {
  AppVersionInfo,
  AssociatedOpenRequest,
  BackupState,
  ConcernChoice,
  ConditionalWrite,
  DiagnosticsExportResult,
  DiagnosticsSummary,
  EditCommand,
  ExportDpi,
  ExportResult,
  FileContent,
  FileDigest,
  FileResult,
  LogLevel,
  PlannedStart,
  PreviewSnapshot,
  PrintBatchFacts,
  PrinterInfo,
  PrintJobAdmission,
  PrintJobHome,
  PrintJobOutcome,
  PrintJobReport,
  PrintResult,
  SettleRequest,
  ShownConcern,
  SystemInfo,
  WindowName,
} from './records'

/**
 * Every request a page can make: its arguments and its answer. The handlers of the main process,
 * the bridge script and the pages' `api` take their types from here. Arguments arrive unchecked
 * in the main process: a handler sees them as `unknown` until it has tested them.
 */
export interface Requests extends CloudRequests {
  'file:openDialog': () => FileResult<string | null>
  'file:pickImportFile': () => FileResult<string | null>
  'file:saveDialog': (defaultName: string) => FileResult<string | null>
  'file:exportSheetDialog': (defaultName: string) => FileResult<string | null>
  'file:writeSpreadsheet': (path: string, contentBase64: string) => FileResult<void>
  'file:read': (
    path: string,
    withDigest?: boolean,
    passive?: boolean,
    inShort?: boolean,
  ) => FileResult<string | FileContent | ShortContent>
  'file:digest': (path: string) => FileResult<FileDigest | null>
  'file:write': (
    path: string,
    content: string,
    withDigest?: boolean,
    differentFrom?: string,
  ) => FileResult<FileDigest | void>
  'file:writeIfDigest': (
    path: string,
    content: string,
    expected: string | null,
  ) => FileResult<ConditionalWrite>
  'file:writeIfUnchanged': (path: string, content: string, expected: string) => FileResult<boolean>
  'file:writeSharedLink': (path: string, link: unknown) => FileResult<void>
  'file:exists': (path: string) => FileResult<boolean>
  'file:readBinary': (path: string) => FileResult<Uint8Array>
  'file:templateOpenDialog': () => FileResult<string | null>
  'file:templateSaveDialog': (defaultName: string) => FileResult<string | null>
  'file:readTemplate': (path: string) => FileResult<string>
  'file:writeTemplate': (path: string, content: string) => FileResult<void>

  /** The path is that of the project, null for one that was never saved. */
  'autosave:write': (path: string | null, content: string) => FileResult<void>
  /**
   * Becomes the backup if the page ends before the next one. It may name what was sent before instead
   * of sending it.
   */
  'autosave:updateLive': (path: string | null, content: string) => FileResult<void>
  'autosave:check': (path: string | null) => FileResult<BackupState>
  'autosave:read': (path: string | null) => FileResult<string>
  'autosave:clear': (path: string | null) => FileResult<void>

  'window:setProjectTitle': (fileName: string, isDirty: boolean) => void
  'window:takeOpenFileRequest': () => AssociatedOpenRequest | null
  'window:projectReady': () => void
  'window:completeClose': () => void
  /** The page's answer to `window:settleRequested` and the like, with their id. */
  'window:answered': (id: number, isDone: boolean, answer?: unknown) => void
  /** With the printed labels that only a save enters into the file. */
  'window:confirmSave': (unsavedPieces?: number) => 'save' | 'discard' | 'cancel'
  'window:confirmRecovery': () => boolean
  'window:confirmTemplateLabelSize': (
    currentWidth: number,
    currentHeight: number,
    importedWidth: number,
    importedHeight: number,
  ) => 'current' | 'imported' | 'cancel'
  'window:openPreview': () => void
  'window:isPreviewOpen': () => boolean
  'window:close': (name: WindowName) => void
  /** Fires the real clipboard event at the page's focused element. */
  'window:edit': (command: EditCommand) => void

  'designer:sheetChanged': (snapshot: PreviewSnapshot) => void
  'preview:locateRow': (rowId: string) => void
  /** Null: the main window, which alone knows, does not answer. */
  'preview:findConcerns': (start: PlannedStart) => readonly ShownConcern[] | null
  /** The main window, which does it, comes to the front. */
  'preview:chooseAction': (choice: ConcernChoice) => void

  'store:get': (key: string) => unknown
  'store:set': (key: string, value: unknown) => void
  'system:getInfo': () => SystemInfo
  'system:getAppVersion': () => AppVersionInfo
  'log:write': (level: LogLevel, message: string, detail?: unknown) => void

  'print:listPrinters': (options: { withStatus?: boolean }) => PrinterInfo[]
  /** `copies` holds one count for each label. */
  'print:raster': (
    html: string,
    deviceName: string,
    pageSizeMicrons: PageSizeMicrons,
    copies: number[],
    facts?: PrintBatchFacts,
  ) => PrintResult
  'print:silent': (
    html: string,
    deviceName: string,
    pageSizeMicrons: PageSizeMicrons,
    facts?: PrintBatchFacts,
  ) => PrintResult
  'print:beginJob': (opening: PrintJobReport) => PrintJobAdmission
  /** A job that was let in and has sent nothing leaves no record. */
  'print:withdrawJob': (jobId: string) => void
  /**
   * False: its labels are in no record before the project is saved. Whoever asks behind its end gets
   * the same answer.
   */
  'print:endJob': (jobId: string, outcome: PrintJobOutcome) => boolean
  /**
   * Told whenever a project is opened or gets another file. Answers the jobs that it has to book,
   * oldest first.
   */
  'print:claimJobs': (loadId: string, home: PrintJobHome) => string[]
  /** One of these, taken by itself: it may be large. Those of earlier versions may hold several. */
  'print:claimedJobs': (jobId: string) => PrintJobReport[]
  /** The rows of the job under way, when it prints this project. */
  'print:rowsInPrint': (loadId: string) => string[]
  /** Their project was saved, here or elsewhere, or left without a save. */
  'print:settleJobs': (jobIds: string[]) => void
  'print:withDialog': (html: string, pageSizeMicrons: PageSizeMicrons) => PrintResult
  'export:pdf': (html: string, pageSizeMicrons: PageSizeMicrons, fileName: string) => ExportResult
  'export:png': (
    html: string,
    pageSizeMicrons: PageSizeMicrons,
    dpi: ExportDpi,
    fileName: string,
  ) => ExportResult

  'diagnostics:export': (summary: DiagnosticsSummary) => DiagnosticsExportResult
  'diagnostics:reveal': (path: string) => void
  'update:getStatus': () => UpdateStatus
  'update:download': () => void
  'update:install': () => void
  'update:cancelInstall': () => void
  'update:openDownloadPage': () => void
  'dataSource:getStatus': () => DataSourceStatus
  'dataSource:login': () => DataSourceLoginResult
  'dataSource:cancelLogin': () => void
  'dataSource:logout': () => void
  'dataSource:syncNow': () => DataSourceSyncResult
  'dataSource:cancelSync': () => void
  'dataSource:checkUpdate': () => DataSourceCheckResult
  'dataSource:queryRows': (query: object) => ProductQueryResult
  'dataSource:planBoundFile': (
    path: string,
    supplier: string | null,
    isOpen: boolean,
  ) => FileResult<BoundFilePlan>
  /** What was planned last for the open project, piece by piece; null behind the last one. */
  'dataSource:plannedChanges': (piece: number) => FileResult<BoundFileChanges | null>
  /**
   * Writes what was planned last, and answers the digest of the file. Null when that has changed
   * since. Where the update may be taken back, the next call does so.
   */
  'dataSource:writeBoundFile': (path: string, mayTakeBack: boolean) => FileResult<string | null>
}

/** What the main process tells a page without being asked. */
export interface Events extends CloudEvents {
  /** The report of a job whose end the main window did not see. */
  'preview:onJobResult': PrintJobReport
  'preview:onLocateRow': string
  'preview:onConcernsWanted': { id: number; start: PlannedStart }
  'preview:onActionChosen': ConcernChoice
  'preview:onPrintingChanged': boolean
  /** A job that begins there waits until its window has been told all there is. */
  'preview:onUpdateWanted': number
  'window:onDataChanged': PreviewSnapshot
  /** Whole percents of the writing of an export. */
  'export:onProgress': number
  'window:closeRequested': void
  'window:settleRequested': SettleRequest
  'window:openFileRequested': AssociatedOpenRequest
  'update:status': UpdateStatus
  'dataSource:status': DataSourceStatus
}

export type RequestChannel = keyof Requests
export type EventChannel = keyof Events
