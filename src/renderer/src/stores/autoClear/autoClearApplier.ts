import { defineStore } from 'pinia'
import { computed, ref, shallowRef, toRaw } from 'vue'
import { resolveAutoClearPatches, type SkipReason } from '@/core/autoClear/autoClearPatches'
import type { AutoClearResult, PrintChannel } from '@/core/autoClear/autoClearResult'
import { planAutoClear, type AutoClearPlanInput } from '@/core/autoClear/planAutoClear'
import type { PrintLog } from '@/core/document/records'
import { rowNumberOf } from '@/core/quantity/printRange'
import { useLastPrintBatch } from '../printFollowUp/lastPrintBatch'
import { onNextProject } from '../project/projectLife'
import { useSettingsStore } from '../settings/settingsStore'
import { useSheetStore } from '../sheet/sheetStore'
import { movedColumns } from './movedColumns'

type JobEnd = Pick<PrintLog, 'status' | 'submittedPieces'>
type Effect = Omit<AutoClearResult, 'channel' | 'status' | 'sequence'>

/** The facts of a job's start. */
interface AutoClearJob extends Omit<AutoClearPlanInput, keyof JobEnd> {
  readonly qtyColumnKey: string | null
  readonly columnMovesVersion?: number
}

/** Rewrites the quantities that a job used up, in one undo step. It must see every project load. */
export const useAutoClearApplier = defineStore('autoClearApplier', () => {
  const sheet = useSheetStore()
  const settings = useSettingsStore()
  const columns = movedColumns()
  const lastResult = shallowRef<AutoClearResult | null>(null)
  const dismissedSequence = ref(0)
  onNextProject(() => {
    const last = lastResult.value
    if (!last) return
    // Read anew, the sheet still has these quantities, but no undo that brings the former ones back.
    if (useLastPrintBatch().isKnown()) {
      lastResult.value = { ...last, clearedRows: 0, remainingRows: 0 }
    } else dismissedSequence.value = last.sequence
  })

  function apply(job: AutoClearJob, end: JobEnd, channel: PrintChannel): AutoClearResult {
    const sequence = (lastResult.value?.sequence ?? 0) + 1
    lastResult.value = { channel, status: end.status, ...effectOf(job, end), sequence }
    return lastResult.value
  }

  function effectOf(job: AutoClearJob, end: JobEnd): Effect {
    const { submittedPieces } = end
    if (!settings.autoClearQtyAfterPrint) return untouched('disabled')
    if (!Number.isFinite(submittedPieces) || submittedPieces <= 0) {
      return untouched('nothing-submitted')
    }
    return rewrite(job, end)
  }

  function rewrite(job: AutoClearJob, { submittedPieces }: JobEnd): Effect {
    const plan = planAutoClear({ ...job, submittedPieces })
    const currentRows = toRaw(sheet.rows)
    const { patches, skipped } = resolveAutoClearPatches({
      plan,
      jobQtyColumnKey: columns.followColumnKey(job.qtyColumnKey, job.columnMovesVersion),
      currentQtyColumnKey: sheet.printConfig.qtyColumnKey,
      currentColumns: sheet.columns,
      currentRows,
    })
    const written = patches.length > 0 && sheet.applyAutoClear(patches) ? patches : []
    const clearedRows = written.filter(({ value }) => Number.parseFloat(value) === 0).length
    const rowNumbers = new Map(currentRows.map(({ id }, index) => [id, rowNumberOf(index)]))
    const reference = (rowId: string) => ({ rowId, rowNumber: rowNumbers.get(rowId) ?? null })
    const notApplied = patches.length === 0 ? 'nothing-to-change' : 'history-busy'
    return {
      outcome: written.length > 0 ? 'applied' : notApplied,
      clearedRows,
      remainingRows: written.length - clearedRows,
      skipped: byReason((wanted) =>
        skipped.filter(({ reason }) => reason === wanted).map(({ rowId }) => reference(rowId)),
      ),
      unresolvedRows: plan.unresolvedRowIds.map(reference),
    }
  }

  return {
    apply,
    ...columns,
    lastAutoClearResult: computed(() => lastResult.value),
    /** Kept here because control bars come and go. */
    dismissedPreviewAutoClearSequence: computed(() => dismissedSequence.value),
    markPreviewAutoClearDismissed(sequence: number): void {
      dismissedSequence.value = Math.max(dismissedSequence.value, sequence)
    },
  }
})

function untouched(outcome: Effect['outcome']): Effect {
  const skipped = byReason(() => [])
  return { outcome, clearedRows: 0, remainingRows: 0, skipped, unresolvedRows: [] }
}

function byReason(rowsOf: (reason: SkipReason) => Effect['unresolvedRows']): Effect['skipped'] {
  return {
    'cell-changed': rowsOf('cell-changed'),
    'row-deleted': rowsOf('row-deleted'),
    'qty-column-changed': rowsOf('qty-column-changed'),
  }
}
