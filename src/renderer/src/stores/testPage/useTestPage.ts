import { computed, ref, shallowRef } from 'vue'
import { scene } from '@/config/scene'
import type { LabelLayout } from '@/core/document/records'
import { PREFERENCE_KEYS } from '@/core/preferenceKeys'
import {
  normalizePrintMethod,
  rendererIsWindows,
  resolvePrintOutput,
} from '@/core/printing/printMethod'
import type { BatchDocument } from '@/core/printJobs/batchDocument'
import {
  errorLogDetail,
  printPrecheckMessage,
  printTestPageFailed,
  printTestPageNoPrinter,
  type PrecheckIssue,
} from '@/utils/errorMessages'
import { writeLog } from '../pageLog'

export interface TestPageNotice {
  readonly kind: 'ok' | 'blocked' | 'failed'
  readonly text: string
}

/** Prints one label to measure and to scan. It is no job: nothing is recorded. */
export function useTestPage(label: () => LabelLayout) {
  const busy = ref(false)
  const notice = shallowRef<TestPageNotice | null>(null)

  async function printTestPage(): Promise<void> {
    if (busy.value) return
    busy.value = true
    notice.value = null
    notice.value = await submitTestPage(label)
    busy.value = false
  }

  return { busy: computed(() => busy.value), notice: computed(() => notice.value), printTestPage }
}

async function submitTestPage(label: () => LabelLayout): Promise<TestPageNotice> {
  let printerName: string | null = null
  try {
    const printer = await resolvePrinter()
    if ('name' in printer) printerName = printer.name
    const method = normalizePrintMethod(await readSetting(PREFERENCE_KEYS.printMethod))
    const output = resolvePrintOutput(method, printerName ?? '', rendererIsWindows())
    const { buildTestPage } = await import('@/core/printJobs/testPage')
    const page = await buildTestPage(label(), output)
    if ('blocked' in page) return { kind: 'blocked', text: page.blocked }
    if ('blocked' in printer) return { kind: 'blocked', text: printer.blocked }
    const answer = await send(page, printer.name)
    if (answer.success) return { kind: 'ok', text: scene.preview.printTestPage.done }
    return failure(printerName, answer.failureReason)
  } catch (error) {
    return failure(printerName, errorLogDetail(error))
  }
}

/** From the stored settings: the preview window's own copy of them may be out of date. */
async function resolvePrinter(): Promise<{ name: string } | { blocked: string }> {
  const printers = await api.print.listPrinters()
  const name = await readSetting(PREFERENCE_KEYS.printerName)
  if (printers.length === 0) return blockedBy({ kind: 'no-available-printers' })
  if (typeof name !== 'string' || name.trim() === '') return { blocked: printTestPageNoPrinter }
  if (printers.some((printer) => printer.name === name)) return { name }
  return blockedBy({ kind: 'selected-printer-missing', printerName: name })
}

function blockedBy(params: PrecheckIssue['params']): { blocked: string } {
  return { blocked: printPrecheckMessage({ code: params.kind, params }) }
}

/** What cannot be read counts as not set. */
function readSetting(key: string): Promise<unknown> {
  return api.store.get(key).catch(() => undefined)
}

function send({ html, pageSize, copies }: BatchDocument, printerName: string) {
  const isTestPage = true
  return copies
    ? api.print.printRaster(html, printerName, pageSize, copies, isTestPage)
    : api.print.printSilent(html, printerName, pageSize, isTestPage)
}

function failure(printerName: string | null, detail: string): TestPageNotice {
  writeLog('error', '打印测试页', { detail })
  return { kind: 'failed', text: printTestPageFailed(printerName) }
}
