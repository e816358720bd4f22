/*
 * Remembers which cloud content is open and works out its present state from the synced snapshot.
 * A marker is first matched against the current account by team and user; a foreign or absent one
 * clears what was open. A real change calls the callback given to the constructor, while setting
 * equal content or clearing twice stays silent.
 */
import { isDeepStrictEqual } from 'node:util'
import type { RecipientLimits } from '@contract/index'
import type { AccountRuntime } from '../accounts/accountRuntime'
import type { CloudContentState } from '../guards/verdicts'
import type { CloudContentMarker } from '../guards/contentMarker'
import type { SyncFile } from '../sync/syncFile'
import type { KeptAccounts } from './keptAccounts'

type ContentRef = (
  { kind: 'task'; taskId: string } | { kind: 'shared'; distributionId: string }
) & { revision: number | null }

/**
 * Stands in for the limits of a template that the snapshot does not list: nothing is allowed.
 */
const NO_LIMITS: RecipientLimits = { allowQtyEdit: false, allowCellEdit: false, allowExport: false }

/** Which task or shared template is open in the main window. Always the current account's. */
export class ActiveContent {
  readonly #kept: KeptAccounts
  readonly #changed: () => void
  /**
   * Carries no account key. Since of() checks just that the runtime is current, a change of
   * identity has to clear this, or the next account would be given it.
   */
  #open: (ContentRef & { revision: number }) | null = null

  constructor(kept: KeptAccounts, changed: () => void) {
    this.#kept = kept
    this.#changed = changed
  }

  of(runtime: AccountRuntime) {
    return runtime === this.#kept.currentRuntime() ? this.#open : null
  }

  /** An opening that ends after a change of identity opens nothing. */
  set(runtime: AccountRuntime, content: ContentRef & { revision: number }): void {
    if (runtime !== this.#kept.currentRuntime() || isDeepStrictEqual(content, this.#open)) return
    this.#open = content
    this.#changed()
  }

  clear(): void {
    if (this.#open === null) return
    this.#open = null
    this.#changed()
  }

  async noteOpened(marker: CloudContentMarker | null): Promise<void> {
    const runtime = this.#ownerOf(marker)
    if (!marker || !runtime) return this.clear()
    // A marker without a revision takes the synced one. The snapshot is awaited, so set() has to
    // compare the runtime with the current one again.
    const revision =
      marker.revision ?? contentStateOf(await runtime.files.store.snapshot(), marker).revision
    this.set(
      runtime,
      marker.kind === 'task'
        ? { kind: 'task', taskId: marker.taskId, revision }
        : { kind: 'shared', distributionId: marker.distributionId, revision },
    )
  }

  async contentState(marker: CloudContentMarker): Promise<CloudContentState | null> {
    const runtime = this.#ownerOf(marker)
    return runtime && contentStateOf(await runtime.files.store.snapshot(), marker)
  }

  #ownerOf(marker: CloudContentMarker | null): AccountRuntime | null {
    const runtime = this.#kept.currentRuntime()
    return runtime && marker?.teamId === runtime.teamId && marker.userId === runtime.userId
      ? runtime
      : null
  }
}

/**
 * The content's own revision wins over the synced one: opened at 3 with 5 in the snapshot gives 3,
 * null gives 5, and null for an unlisted task gives 1 with removed set.
 */
export function contentStateOf(
  file: Pick<SyncFile, 'tasks' | 'distributions'>,
  content: ContentRef,
): CloudContentState {
  if (content.kind === 'task') {
    const { kind, taskId } = content
    const task = file.tasks.find(({ id }) => id === taskId)
    const revision = content.revision ?? task?.revision ?? 1
    return { kind, taskId, revision, revoked: task?.status === 'revoked', removed: !task }
  }
  const { kind, distributionId } = content
  const summary = file.distributions.find(({ id }) => id === distributionId)
  const { status = 'active', limits = NO_LIMITS, revision = 1 } = summary ?? {}
  return {
    kind,
    distributionId,
    revision: content.revision ?? revision,
    status,
    removed: !summary,
    limits,
  }
}
