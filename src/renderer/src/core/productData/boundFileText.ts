import { parseProject, serializeProject } from '../document/parseProject'
import { projectText } from '../document/projectText'
import type { Project } from '../document/records'
import { planProductAutoSync, type AutoSyncCounts, type ProductAutoSyncPlan } from './autoSyncPlan'
import { changesBetween, type BoundFileChanges } from './boundFileChanges'
import type { ProductRow } from './productColumns'

export interface BoundFileRequest {
  /** The file as it is. */
  readonly content: string
  /** The whole snapshot. */
  readonly remote: readonly ProductRow[]
  readonly supplier: string | null
  readonly dataVersion: string
  readonly dataTime: string | null
  readonly now: string
  /** A page shows the project, and has to follow. */
  readonly isOpen: boolean
}

interface NoUpdate {
  readonly kind: 'unreadable' | Exclude<ProductAutoSyncPlan['kind'], 'write'>
}

interface NewText {
  readonly kind: 'write'
  /** The text that the file gets. */
  readonly text: string
  /** Null for a project that is not open. */
  readonly changes: BoundFileChanges | null
}

export type BoundFileUpdate = NoUpdate | (NewText & AutoSyncCounts)

interface PlannedUpdate {
  readonly kind: 'write'
  /** The digest of the file as it is. */
  readonly sha256: string
}

/** What the page learns of an update: long texts would stop it. */
export type BoundFilePlan =
  NoUpdate | { readonly kind: 'deferred' } | (PlannedUpdate & AutoSyncCounts)

/** What a bound file becomes: for many rows that is seconds of work. */
export function updateBoundFile({
  content,
  isOpen,
  ...request
}: BoundFileRequest): BoundFileUpdate {
  const stored = readCleanly(content)
  if (!stored) return { kind: 'unreadable' }
  const plan = planProductAutoSync({
    ...request,
    project: stored,
    newRowId: () => crypto.randomUUID(),
  })
  if (plan.kind !== 'write') return plan
  const { project, ...counts } = plan
  const next = parseProject(projectText(project)).project
  return {
    ...counts,
    text: serializeProject(next),
    changes: isOpen ? changesBetween(stored, next) : null,
  }
}

/** Null for a file that needs repairs: only its user may decide to write those. */
function readCleanly(content: string): Project | null {
  const { project, versionTooNew, warnings, templateRecovery } = parseProject(content)
  const isRepaired = warnings.length > 0 || Object.values(templateRecovery).includes(true)
  return versionTooNew || isRepaired ? null : project
}
