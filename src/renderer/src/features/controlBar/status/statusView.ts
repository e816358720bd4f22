import { previewTexts } from '@/config/previewTexts'
import { scene } from '@/config/scene'
import {
  appendAutoClearDetail,
  formatAutoClearResult,
  type AutoClearResult,
} from '@/core/autoClear/autoClearResult'
import type { PrintLog } from '@/core/document/records'
import type { PaperChange } from '@/core/printJobs/planJob'
import type { PrintJobProgress } from '@/core/printJobs/printStateMachine'
import { printFailureMessage } from '@/utils/errorMessages'

interface StatusView {
  readonly state:
    | 'printing'
    | 'pausing'
    | 'paused'
    | 'completed'
    | 'stopping'
    | 'stopped'
    | 'failed'
    | 'preview-completed'
    | 'preview-stopped'
  readonly tone: 'info' | 'warning' | 'success' | 'danger'
  readonly message: string
  /** What the user can do about it. */
  readonly guidance?: string
}

interface StatusFacts {
  readonly progress: PrintJobProgress
  readonly printerName: string | null
  readonly paperChange: PaperChange | null
  readonly isUnrecorded: boolean
  /** The open order was withdrawn: its rest is not to be printed. */
  readonly isForbidden: boolean
  /** The result of the job on show: the direct one, or while there is none the preview window's. */
  readonly autoClear: AutoClearResult | null
  /** The preview window's last job, while there is no direct one and a record tells of it. */
  readonly previewLog: PrintLog | null
  /** Its user may keep none. */
  readonly hasRecord: boolean
}

const texts = scene.controlBar.directPrint
const { pauseGuidance, reprintHint, unrecorded } = scene.preview.printProgress

export function statusView(facts: StatusFacts): StatusView {
  const { progress, printerName, paperChange, isUnrecorded, autoClear, previewLog } = facts
  const { state, submittedPieces: sent, totalPieces, remainingPieces, failureReason } = progress
  const unfinished = previewLog?.status === 'completed' ? null : previewLog
  const isAlone = state === 'idle' && !unfinished
  const cleared = autoClear && formatAutoClearResult(autoClear, isAlone)
  const ended = (message: string) => (cleared ? appendAutoClearDetail(message, cleared) : message)
  const warning = isUnrecorded ? unrecorded : ''
  const remarks = [warning, ...progress.remarks].join('')
  switch (state) {
    case 'idle': {
      if (unfinished) {
        const { plannedPieces, submittedPieces } = unfinished
        const message = ended(scene.multiUp.previewBatchEnded(plannedPieces, submittedPieces))
        const guidance = warning + restHint(facts)
        return { state: 'preview-stopped', tone: 'warning', message, guidance }
      }
      const message = cleared ?? scene.multiUp.previewBatchDone
      const isWarning = isUnrecorded || (autoClear && autoClear.status !== 'completed')
      const tone = isWarning ? 'warning' : 'success'
      return { state: 'preview-completed', tone, message, guidance: warning }
    }
    case 'printing': {
      const message = texts.printing(sent, totalPieces)
      return { state, tone: isUnrecorded ? 'warning' : 'info', message, guidance: warning }
    }
    case 'paused': {
      const guidance = warning + (paperChange ? paperChangeText(paperChange) : pauseGuidance)
      const message = progress.isSettling ? texts.pausing : texts.paused(sent, remainingPieces)
      return { state: progress.isSettling ? 'pausing' : state, tone: 'warning', message, guidance }
    }
    case 'completed': {
      const message = ended(texts.completed(sent))
      if (!remarks) return { state, tone: 'success', message }
      return { state, tone: 'warning', message, guidance: remarks }
    }
    case 'stopped': {
      if (progress.isSettling) {
        return { state: 'stopping', tone: 'warning', message: texts.stopping }
      }
      const stopped = texts.stopped(totalPieces, sent)
      if (failureReason === null) {
        const guidance = remarks + restHint(facts)
        return { state, tone: 'warning', message: ended(stopped), guidance }
      }
      // The printer's failure says itself what to do about the rest.
      const message = ended(
        progress.isForbidden
          ? failureReason + stopped
          : printFailureMessage(failureReason, printerName, {
              isRestInSheet: !isRestInRecord(facts),
            }),
      )
      return { state: 'failed', tone: 'danger', message, guidance: remarks }
    }
  }
}

function restHint(facts: StatusFacts): string {
  return isRestInRecord(facts) && !facts.isForbidden ? reprintHint : ''
}

/**
 * What the sheet asks for again, a reprint would print twice. So it does after a job that has sent
 * nothing: no quantity had to be cleared.
 */
function isRestInRecord({ autoClear, progress, previewLog, hasRecord }: StatusFacts): boolean {
  const isRestInSheet =
    autoClear?.outcome === 'applied' || (previewLog ?? progress).submittedPieces === 0
  return hasRecord && !isRestInSheet
}

function paperChangeText({ templateNames, widthMm, heightMm }: PaperChange): string {
  return previewTexts.paperChange(templateNames, widthMm, heightMm)
}
