/*
 * Sends the summary over the bridge and keeps the path of the saved report, which the caller can
 * show and reveal. Failures become a notice in the status store and are not thrown.
 */
import { ref } from 'vue'
import { writeLog } from '@/stores/pageLog'
import { useStatusStore } from '@/stores/ui/statusStore'
import { diagnosticsExportFailed, diagnosticsRevealFailed } from '@/utils/errorMessages'
import { createDiagnosticsSummary } from './diagnosticsSummary'

/** Has the report for the support people written, and leads the user to it. */
export function useDiagnostics() {
  const { showSheetNotice } = useStatusStore()
  const diagnosticsResultPath = ref<string | null>(null)

  async function exportDiagnostics(): Promise<void> {
    try {
      const result = await api.diagnostics.exportReport(createDiagnosticsSummary())
      // Any status other than these two changes nothing, and an earlier path stays.
      if (result.status === 'saved') diagnosticsResultPath.value = result.path
      if (result.status === 'failed') showSheetNotice(diagnosticsExportFailed)
    } catch (error) {
      // A call that breaks down looks the same to the user as a reported failure; only this one is
      // logged here.
      showSheetNotice(diagnosticsExportFailed)
      writeLog('error', '诊断信息导出调用失败', error)
    }
  }

  async function revealDiagnosticsFile(): Promise<void> {
    if (diagnosticsResultPath.value === null) return
    try {
      await api.diagnostics.reveal(diagnosticsResultPath.value)
    } catch (error) {
      showSheetNotice(diagnosticsRevealFailed)
      writeLog('error', '打开诊断信息所在位置失败', error)
    }
  }

  return { diagnosticsResultPath, exportDiagnostics, revealDiagnosticsFile }
}
