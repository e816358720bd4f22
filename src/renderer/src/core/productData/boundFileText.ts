import { parseProject, serializeProject } from '../document/parseProject'
import { projectText } from '../document/projectText'
import type { Project } from '../document/records'
import { planProductAutoSync, type AutoSyncCounts, type ProductAutoSyncPlan } from './autoSyncPlan'
import type { ProductRow } from './productColumns'

export interface BoundFileRequest {
  /** The file as it is. */
  readonly content: string
  /** The whole snapshot. */
  readonly remote: readonly ProductRow[]
  readonly supplier: string | null
  readonly dataVersion: string
  readonly now: string
}

interface NoUpdate {
  readonly kind: 'unreadable' | Exclude<ProductAutoSyncPlan['kind'], 'write'>
}

/** With the text that the file gets. */
export type BoundFileUpdate =
  NoUpdate | ({ readonly kind: 'write'; readonly text: string } & AutoSyncCounts)

/** What the page learns of an update: long texts would stop it. */
export type BoundFilePlan =
  NoUpdate | { readonly kind: 'deferred' } | ({ readonly kind: 'write' } & AutoSyncCounts)

/** What a bound file becomes: for many rows that is seconds of work. */
export function updateBoundFile({ content, ...request }: BoundFileRequest): BoundFileUpdate {
  const stored = readCleanly(content)
  if (!stored) return { kind: 'unreadable' }
  const plan = planProductAutoSync({
    ...request,
    project: stored,
    newRowId: () => crypto.randomUUID(),
  })
  if (plan.kind !== 'write') return plan
  const { project, ...counts } = plan
  return { ...counts, text: serializeProject(parseProject(projectText(project)).project) }
}

/** Null for a file that needs repairs: only its user may decide to write those. */
function readCleanly(content: string): Project | null {
  const { project, versionTooNew, warnings, templateRecovery } = parseProject(content)
  const isRepaired = warnings.length > 0 || Object.values(templateRecovery).includes(true)
  return versionTooNew || isRepaired ? null : project
}
