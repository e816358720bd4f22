import { appConfig } from '@/config/appConfig'
import type { Template } from '../document/records'
import type { HistoryCommand } from '../history/commandStack'
import { isEmptyDelta, joinDeltas, type DeltaSide, type TemplateDelta } from './templateDelta'

/** One undo step of the designer. */
export class TemplateCommand implements HistoryCommand {
  private readonly createdAt = Date.now()
  private lastMergedAt = this.createdAt

  constructor(
    readonly label: string,
    private delta: TemplateDelta,
    private readonly replay: (delta: TemplateDelta, side: DeltaSide) => void,
    /** Quick edits of the same thing carry the same key and become one step. */
    private readonly mergeKey: string | null,
    /** By a key that is still held, however late the keyboard began to repeat it. */
    readonly isRepeated = false,
  ) {}

  do(): void {
    this.replay(this.delta, 'after')
  }

  undo(): void {
    this.replay(this.delta, 'before')
  }

  snapshotTemplates(): Template[] {
    return this.delta.changes.flatMap(({ before, after }) => [before ?? [], after ?? []].flat())
  }

  /** For what moved outside the history: a replay must not bring back its old place. */
  rewriteSnapshots(rewrite: (template: Template) => Template): void {
    const changes = this.delta.changes.map(({ id, before, after }) => ({
      id,
      before: before && rewrite(before),
      after: after && rewrite(after),
    }))
    this.delta = { ...this.delta, changes }
  }

  isEmpty(): boolean {
    return isEmptyDelta(this.delta)
  }

  mergeWith(next: HistoryCommand): boolean {
    if (!(next instanceof TemplateCommand)) return false
    if (this.mergeKey === null || this.mergeKey !== next.mergeKey) return false
    // Measured from the last merged edit: a long run without a pause stays one step.
    const pauseMs = next.createdAt - this.lastMergedAt
    if (!next.isRepeated && pauseMs > appConfig.designerChangeMergeMs) return false
    this.delta = joinDeltas(this.delta, next.delta)
    this.lastMergedAt = next.createdAt
    return true
  }
}
