import { scene } from '@/config/scene'
import type { PrintLog } from '../document/records'
import type { SkipReason } from './autoClearPatches'

/** The window in which a job was printed; the journal tells of jobs that none of them saw end. */
export type PrintChannel = 'direct' | 'preview' | 'journal'

interface RowReference {
  readonly rowId: string
  /** As the user sees it now; null for a row that is gone. */
  readonly rowNumber: number | null
}

export interface AutoClearResult {
  readonly channel: PrintChannel
  readonly status: PrintLog['status']
  readonly outcome:
    'disabled' | 'nothing-submitted' | 'nothing-to-change' | 'applied' | 'history-busy'
  readonly clearedRows: number
  readonly remainingRows: number
  readonly skipped: Readonly<Record<SkipReason, readonly RowReference[]>>
  readonly unresolvedRows: readonly RowReference[]
  /** Grows with every result of the page. */
  readonly sequence: number
}

const texts = scene.autoClear

/** Null when there is nothing to say. */
export function formatAutoClearResult(result: AutoClearResult, fromPreview = false): string | null {
  const { clearedRows, remainingRows, unresolvedRows } = result
  const skippedRows = autoClearSkippedRows(result)
  const remaining = clearedRows > 0 ? texts.resultRemainingAlso : texts.resultRemainingOnly
  const parts = [
    clearedRows > 0 && texts.resultCleared(clearedRows),
    remainingRows > 0 && remaining(remainingRows),
    skippedRows > 0 && texts.resultSkipped(skippedRows),
    unresolvedRows.length > 0 && texts.resultUnresolved(unresolvedRows.length),
  ].filter(Boolean)
  if (parts.length === 0) return null
  return (fromPreview ? texts.previewPrefix : '') + parts.join(texts.resultSeparator)
}

export function hasVisibleAutoClearResult(result: AutoClearResult | null): boolean {
  return result !== null && formatAutoClearResult(result) !== null
}

function autoClearSkippedRows({ skipped }: AutoClearResult): number {
  return Object.values(skipped).reduce((sum, rows) => sum + rows.length, 0)
}

export function appendAutoClearDetail(message: string, detail: string): string {
  const { messageSeparator } = texts
  return message + (message.endsWith(messageSeparator) ? '' : messageSeparator) + detail
}
