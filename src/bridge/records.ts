import type {
  LabelLayout,
  MultiTemplateMode,
  PrintConfig,
  SheetData,
  Template,
} from '@/core/document/records'
import type { FileErrorCode } from '@/core/fileErrorCode'
import type { PrintSettings } from '@/core/printing/printSettings'
import type { PrintJobOutcome, PrintJobReport } from '@/core/printJobs/jobReport'
import type { PrintJobRow, PrintSource } from '@/core/printJobs/printSource'
import type { CloudPrintContext } from '@/core/printLogs/cloudRecord'

/** The records that cross between the main process and the pages. */

export type FileResult<T> = { ok: true; data: T } | { ok: false; error: { code: FileErrorCode } }

export interface FileContent {
  content: string
  sha256: string
}
export interface FileDigest {
  sha256: string
}
export type ConditionalWrite =
  { written: true; sha256: string } | { written: false; reason: 'MISSING' | 'CHANGED' }

export interface BackupState {
  exists: boolean
  newer: boolean
}

export type WindowName = 'main' | 'preview'
export type EditCommand = 'copy' | 'cut' | 'paste'
export type LogLevel = 'info' | 'warn' | 'error'

/** A file that the system handed to the program; a cold start with a missing file starts empty. */
export type AssociatedOpenRequest =
  { path: string; startEmpty: false } | { path: null; startEmpty: true }

export interface SystemInfo {
  osName: string
  osVersion: string
  osBuild: string
  arch: string
  screenWidth: number
  screenHeight: number
  scaleFactor: number
  isWindows: boolean
  meetsMinimumOs: boolean
}

export interface AppVersionInfo {
  version: string
  /** ISO time, fixed when the program is built. */
  buildDate: string
  shellVersion: string
  engineVersion: string
  runtimeVersion: string
}

export interface PrinterInfo {
  name: string
  displayName: string
  isDefault: boolean
  status: string
}

export type PrintResult = (
  | { success: true; failureReason: null }
  | {
      success: false
      failureReason: string
      /** So many of its pages may come out all the same. */
      mayBeOut?: number | 'all'
      /** The office does not let it be printed any more: nothing is wrong with the printer. */
      isForbidden?: boolean
    }
) & {
  /** False for a batch of a job that the disk refuses to take down. */
  isRecorded?: boolean
}

/** The resolutions in which pictures of labels can be written. */
export type ExportDpi = 203 | 300

export interface ExportResult {
  status: 'saved' | 'canceled' | 'failed' | 'rejected'
  path: string | null
  pieces: number
}

/** What the main window shows the preview window of its document. */
export interface PreviewSnapshot {
  sheet: SheetData
  printConfig: PrintConfig
  label: LabelLayout
  template: Template | null
  purpose?: 'print' | 'reprint'
  reprintOf?: string | null
  /** How often the user had opened the preview. Edits keep it. */
  openings?: number
  /** Only when two or more print together. */
  templates?: readonly Template[]
  multiTemplateMode?: MultiTemplateMode
  /** The opening of the project that it was taken from. */
  loadId?: string
  columnMovesVersion?: number
  /** How many jobs have changed quantities since the main window's page was loaded. */
  bookedJobs?: number
  /** A reprint's sheet holds only the chosen rows; these are their numbers in the user's sheet. */
  rowNumbers?: number[]
  newPieces?: PrintJobReport['newPieces']
  isRest?: boolean
  isUpdate?: boolean
  /** How many updates of the product data the main window's sheets had taken. */
  productUpdates?: number
  /** A filter of the main window hides some of the rows that print. */
  printsHiddenRows?: boolean
}

/** What a window is about to print. */
export interface PlannedStart extends Pick<
  PrintJobReport,
  'purpose' | 'reprintOf' | 'isRest' | 'isUpdate' | 'templateId' | 'templates'
> {
  readonly source: PrintSource
  /** What its user has read before, and prints in spite of. */
  readonly accepted: readonly ShownConcern[]
}

/** Something that a start would print otherwise than its user expects, for whichever window asks him. */
export interface ShownConcern {
  readonly id: string
  readonly text: string
  /** What he may choose instead. */
  readonly actions: readonly string[]
  /** What printing as it stands is called beside the first of them, which is the better answer. */
  readonly printText?: string
}

/** What the user chose, by its place among the actions. */
export interface ConcernChoice {
  readonly concernId: string
  readonly action: number
}

export type { PrintJobOutcome, PrintJobReport, PrintJobRow }

/**
 * One job at a time prints, in whichever window. Before the answer comes all that the other window
 * has to tell: what was overtaken by it must not be printed.
 */
export type PrintJobAdmission =
  { admitted: true } | { admitted: false; refusal: 'jobOpen' | PreviewUpdateFailure }

/** Why the preview window has not been told all that the project holds. */
export type PreviewUpdateFailure = 'mainWindowAsking' | 'mainWindowSilent'

/** What a batch says of its job. */
export interface PrintBatchFacts {
  /** With this batch, `pieces` labels of the job are out. */
  progress?: { jobId: string; pieces: number }
  settings?: PrintSettings
}

/** Something changes that nobody can refuse: what the user is in the middle of must be safe first. */
export interface SettleRequest {
  id: number
  /** Its jobs go with an account. A right that goes stops those that need it at their next batch. */
  endsJobs: boolean
}

/** Where the records of a project's print jobs go. */
export interface PrintJobHome {
  /** Null for a project that was never saved. */
  path: string | null
  /** Tells it from a later project in the same place. */
  createdAt: string
  /** The cloud content that it is a copy of, and the account whose copy it is. */
  cloud: { teamId: string; userId: string; context: CloudPrintContext } | null
}

export interface DiagnosticsSummary {
  filePath: string | null
  rowCount: number
  columnNames: string[]
  templateCount: number
  currentTemplate: { name: string; elementCount: number } | null
  paperWidthMm: number
  paperHeightMm: number
  quantityColumn: { key: string; name: string } | null
  barcodeColumn: { key: string; name: string } | null
}

export type DiagnosticsExportResult =
  | { status: 'saved'; path: string }
  | { status: 'cancelled' }
  | { status: 'failed'; reason: 'WRITE_UNAVAILABLE' | 'EXPORT_FAILED' }
