import { parseProject } from '../document/parseProject'
import { projectText } from '../document/projectText'
import type { Project } from '../document/records'
import { planProductAutoSync, type AutoSyncCounts, type ProductAutoSyncPlan } from './autoSyncPlan'
import type { ProductRow } from './productColumns'

export interface BoundFileRequest {
  /** The file as it is. Unlike a text, a blob costs the page nothing on its way to a worker. */
  readonly content: Blob
  /** The whole snapshot, as JSON lists of `ProductRow`. */
  readonly remote: readonly Blob[]
  readonly supplier: string | null
  readonly dataVersion: string
  readonly now: string
}

export type BoundFileUpdate =
  | { readonly kind: 'unreadable' | Exclude<ProductAutoSyncPlan['kind'], 'write'> }
  | ({ readonly kind: 'write'; readonly text: string } & AutoSyncCounts)

/** What a bound file becomes: for many rows that is work for a worker. */
export async function updateBoundFile({
  content,
  remote,
  ...request
}: BoundFileRequest): Promise<BoundFileUpdate> {
  const stored = readCleanly(await content.text())
  if (!stored) return { kind: 'unreadable' }
  const lists = await Promise.all(remote.map((list) => list.text()))
  const plan = planProductAutoSync({
    ...request,
    project: stored,
    remote: lists.flatMap((list): ProductRow[] => JSON.parse(list)),
    newRowId: () => crypto.randomUUID(),
  })
  if (plan.kind !== 'write') return plan
  const { project, ...counts } = plan
  return { ...counts, text: projectText(project) }
}

/** Null for a file that needs repairs: only its user may decide to write those. */
function readCleanly(content: string): Project | null {
  const { project, versionTooNew, warnings, templateRecovery } = parseProject(content)
  const isRepaired = warnings.length > 0 || Object.values(templateRecovery).includes(true)
  return versionTooNew || isRepaired ? null : project
}
