import type {
  DistributionPackageManifest,
  DistributionStatus,
  RecipientLimits,
  SharedTemplateSummary,
  TaskPackageManifest,
} from '@contract/index'

/** Signed addresses expire and authorise whoever holds them: they are never kept. */
export type Unsigned<File> = Omit<File, 'url' | 'urlExpiresAt'>

interface PackageFiles {
  template: object
  dataset: object
  assets: object[]
}

type WithoutUrls<Manifest extends PackageFiles> = Omit<
  Manifest,
  keyof PackageFiles | 'extraTemplates'
> & {
  template: Unsigned<Manifest['template']>
  dataset: Unsigned<Manifest['dataset']>
  assets: Unsigned<Manifest['assets'][number]>[]
}

export type CachedTaskManifest = WithoutUrls<TaskPackageManifest>
export type CachedDistributionManifest = WithoutUrls<DistributionPackageManifest> & {
  extraTemplates?: Unsigned<DistributionPackageManifest['template']>[]
}

/** One revision of a task as this computer keeps it. The page builds the working copy. */
export interface CachedTaskPackage {
  manifest: CachedTaskManifest
  templateText: string
  datasetText: string
  workingCopyPath: string
  workingCopyText: string | null
}

export interface SharedTemplateItem extends SharedTemplateSummary {
  publisherName: string
  /** Ascending. */
  cachedRevisions: number[]
  latestCached: boolean
  unseen: boolean
  lastOpenedRevision: number | null
}

interface SharedAccess {
  status: DistributionStatus
  limits: RecipientLimits
  isLatest: boolean
  latestRevision: number
}

/** Unlike a task's, this working copy is built by the main process. */
export interface OpenedSharedTemplate {
  manifest: CachedDistributionManifest
  templateText: string
  datasetText: string
  workingCopyPath: string
  workingCopyText: string
  access: SharedAccess
  /** Only when a desktop file was to be updated. */
  desktopUpdate?: 'updated' | 'failed'
}

/** Some rows of a shared template's sheet as the office sent it. */
export interface SentSheetPiece {
  qtyColumnKey: string | null
  columns: { key: string; name: string }[]
  rows: { id: string; cells: readonly string[] }[]
  isLast: boolean
}

/** Asks for a shared template as a project file on the desktop. */
export type SharedDesktopMode = { mode: 'receive' | 'update' } | { mode: 'file'; path: string }
