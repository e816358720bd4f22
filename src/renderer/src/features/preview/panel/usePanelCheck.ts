/*
 * Turns the state of a previewed job into one text that says why it cannot start, or null when
 * nothing stands in the way. The barcode check runs over the plan after paint, and its outcome
 * (pending, failed or a list of issues) feeds both the issue list and the blocking reason. The
 * job's properties are read inside the computed values, so the caller must pass an object whose
 * properties stay reactive.
 */
import { computed } from 'vue'
import { previewTexts } from '@/config/previewTexts'
import { printRules } from '@/config/printRules'
import { scene } from '@/config/scene'
import { useAfterPaintComputed } from '@/controls/afterPaint'
import { buildBarcodePrecheckRows } from '@/core/printJobs/barcodePrecheck'
import { barcodeIssuesOf, precheck, type BarcodeIssue } from '@/core/printJobs/precheck'
import { checkJobSize } from '@/core/rendering/jobSize'
import { writeLog } from '@/stores/pageLog'
import { usePrintStore } from '@/stores/print/printStore'
import { useSettingsStore } from '@/stores/settings/settingsStore'
import { useSheetStore } from '@/stores/sheet/sheetStore'
import { printerNotSelected, printPrecheckMessage, unexpectedError } from '@/utils/errorMessages'
import type { PreviewPlan } from '../rendering/previewPlan'

interface CheckedJob {
  readonly plan: PreviewPlan | null
  readonly displayPieces: number
  readonly renderFailure: string | null
}

const NO_ISSUES: readonly BarcodeIssue[] = []

/**
 * Why the previewed job cannot start. Nothing here reads the labels' rendering problems: they only
 * warn, and they change with every page that the background pass visits.
 */
export function usePanelCheck(job: CheckedJob) {
  const print = usePrintStore()
  const settings = useSettingsStore()
  const sheet = useSheetStore()
  /** Undefined while pending, null when the check itself failed. */
  const checked = useAfterPaintComputed(() => job.plan, checkBarcodes)
  // A pending and a failed check both give the shared empty array; blockingReason reads the check
  // itself to tell them apart.
  const barcodeIssues = computed(() => checked.value ?? NO_ISSUES)

  const precheckBlock = computed(() => {
    const requiredFieldIssues = job.plan?.requiredIssues ?? []
    const [block] = precheck({
      hasTemplate: print.template !== null,
      templateElementCount: print.template?.elements.length ?? 0,
      totalPieces: job.displayPieces,
      availablePrinters: settings.printerNamesForPrecheck,
      selectedPrinterName: settings.printerName,
      lostQtyColumnKey: sheet.lostQtyColumnKey,
      issueCount: 0,
      labelWidth: print.label?.width ?? 0,
      printerMaxWidth: printRules.maxLabelWidthMm,
      requiredFieldIssues,
    }).blocks
    // The text for this code is built from the required-field issues, because barcode issues are
    // kept out of the precheck by the issueCount of 0.
    if (block?.code === 'data-issues-present')
      return scene.requiredFields.blocked(requiredFieldIssues)
    return block ? printPrecheckMessage(block) : null
  })

  // The first reason that applies wins. Size comes first because usePreviewPlan gives no plan for
  // too many labels, and checkBarcodes answers a missing plan with no issues. Undefined and null
  // must be ruled out before the check's value is destructured, which would throw on either.
  const blockingReason = computed(() => {
    const tooManyPieces = checkJobSize(job.displayPieces)
    if (tooManyPieces) return tooManyPieces.message
    if (settings.printerName === null) return printerNotSelected
    if (checked.value === undefined) return previewTexts.checkingBarcodes
    if (checked.value === null) return unexpectedError
    const [issue] = checked.value
    if (issue) return scene.barcode.validation.issueAtRow(issue.rowNumber, issue.reason)
    return precheckBlock.value ?? job.renderFailure
  })

  return { barcodeIssues, blockingReason }
}

function checkBarcodes(plan: PreviewPlan | null): readonly BarcodeIssue[] | null {
  if (!plan) return NO_ISSUES
  try {
    return barcodeIssuesOf(buildBarcodePrecheckRows(plan))
  } catch (error) {
    writeLog('error', '预览条码检查失败', error)
    return null
  }
}
