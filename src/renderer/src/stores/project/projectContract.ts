import type { CloudSource } from '@/core/document/cloudSource'
import type {
  LabelLayout,
  PrintConfig,
  PrintLog,
  Project,
  ProjectMeta,
  SharedLink,
  Template,
} from '@/core/document/records'
import type { FileErrorCode } from '@/core/fileErrorCode'
import type { BoundFilePlan } from '@/core/productData/boundFileText'
import type { ProductLink } from '@/core/productData/productLink'
import type { WorkingCopyActions, WorkingCopyState } from './cloud/cloudContract'

/** The file on the disk is not the one that was read or written last. */
export type DiskChange = 'changed' | 'missing'

export type DiskConflictAnswer = 'cancel' | 'saveAs' | 'reload' | 'overwrite'

export type ProductFileSyncOutcome = BoundFilePlan | { readonly kind: 'failed' }

/** Asked again after every wait: true while the open project must stay as it is. */
export type Blocked = () => boolean

export interface ProjectState extends WorkingCopyState {
  /** Null for a project that was never saved. */
  readonly filePath: string | null
  readonly fileName: string
  /** What others are to call it. */
  readonly name: string
  /** Of the window: the file's name, and whether it has unsaved changes. */
  readonly title: string
  readonly isDirty: boolean
  /** One operation at a time opens, saves, replaces or closes the project. */
  readonly busy: boolean
  /** The start is over: a project is open, if only an empty one. */
  readonly initialized: boolean
  /** Not yet initialized, or busy: commands that need the project wait. */
  readonly unavailable: boolean
  /** Counts the projects shown. Whatever was worked out for the one before is stale. */
  readonly loadGeneration: number
  /** Random for every load: unlike the count, it also tells the loads of a page that was reloaded. */
  readonly loadId: string

  readonly version: string
  readonly meta: Readonly<ProjectMeta>
  readonly templates: readonly Template[]
  readonly activeTemplateId: string
  readonly printConfig: Readonly<PrintConfig>
  readonly cloudSource: CloudSource | null
  readonly sharedLink: SharedLink | null
  readonly productLink: ProductLink | null

  /** Newest first. */
  readonly recentFiles: readonly string[]
  /** What the user must know of the open project, with notices that go by themselves. */
  readonly warnings: readonly string[]
  /** The open file was written by a newer version of the program. */
  readonly versionTooNew: boolean

  readonly errorCode: FileErrorCode | null
  /** Empty without an error, like the next two. */
  readonly errorMessage: string
  readonly autosaveReason: string
  readonly saveGuardMessage: string
  readonly autosaveError: FileErrorCode | null
  /** The project did not load completely: saving it would destroy the rest. */
  readonly saveBlocked: boolean
  readonly saveAllowed: boolean
  /** Why the last save was refused; a save that failed on its file is in `errorMessage`. */
  readonly lastSaveIssue: string | null
  readonly preferenceError: boolean

  /** SHA-256 of the file as it was read or written last. */
  readonly diskBaseline: string | null
  /** For the banner. */
  readonly diskChanged: DiskChange | null
  /** A save was refused and the user has to decide. */
  readonly diskConflict: DiskChange | null
  readonly diskConflictFileName: string
  readonly resolvingDiskConflict: boolean
  /** A check had to be put off: ask for it again soon. */
  readonly diskCheckPending: boolean
}

export interface WritableProjectState {
  /** That of the active template. Written, it is one undo step of the template store. */
  label: LabelLayout
  /** Replaced as a whole. */
  printLogs: readonly PrintLog[]
}

/** Unless said otherwise, false means that nothing was done: refused, cancelled or failed. */
export interface ProjectActions extends WorkingCopyActions {
  initialize(): Promise<void>
  dispose(): void

  newProject(labelWidthMm?: number, labelHeightMm?: number): Promise<boolean>
  /** A template file goes into the last opened project. */
  openProject(path: string): Promise<boolean>
  save(): Promise<boolean>
  saveAs(): Promise<boolean>
  /** True: the window closes. */
  requestClose(): Promise<boolean>

  autosaveNow(): Promise<boolean>
  /** For when the user turns to another window. */
  backUpBehind(): Promise<void>
  startAutosave(intervalMs?: number): void

  checkDisk(blocked?: Blocked): Promise<void>
  /** Unsaved changes are lost. */
  reloadDiskChange(blocked?: Blocked): Promise<boolean>
  ignoreDiskChange(): void
  resolveDiskConflict(answer: DiskConflictAnswer, blocked?: Blocked): Promise<void>

  setProductLink(link: ProductLink | null): void
  syncBoundProductFile(
    path: string,
    supplier: string | null,
    activeBlocked: Blocked,
  ): Promise<ProductFileSyncOutcome>

  markDirty(): void
  clearDirty(): void
  /** The whole document, sharing nothing with the stores. */
  snapshot(): Project
  /** False: the project holds this print job already. */
  noteBookedJob(jobId: string): boolean

  addRecentFile(path: string): Promise<void>
  clearRecentFiles(): Promise<void>
  showTransientNotice(text: string): void
  reportFileError(code: FileErrorCode, path: string | null): void
}
