import { computed, ref, shallowRef } from 'vue'
import { scene } from '@/config/scene'
import type { LabelLayout } from '@/core/document/records'
import type { PrintSettings } from '@/core/printing/printSettings'
import type { BatchDocument } from '@/core/printJobs/batchDocument'
import {
  printPrecheckMessage,
  printTestPageFailed,
  printTestPageNoPrinter,
  type PrecheckIssue,
} from '@/utils/errorMessages'
import { writeLog } from '../pageLog'
import { useSettingsStore } from '../settings/settingsStore'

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
    const store = useSettingsStore()
    await store.load()
    const printer = await resolvePrinter(store.printerName)
    if ('name' in printer) printerName = printer.name
    const settings = store.printSettingsFor(printerName ?? '')
    const { buildTestPage } = await import('@/core/printJobs/testPage')
    const page = await buildTestPage(label(), settings)
    if ('blocked' in page) return { kind: 'blocked', text: page.blocked }
    if ('blocked' in printer) return { kind: 'blocked', text: printer.blocked }
    const answer = await send(page, printer.name, settings)
    if (answer.success) return { kind: 'ok', text: scene.preview.printTestPage.done }
    return failure(printerName, answer.failureReason)
  } catch (error) {
    return failure(printerName, error)
  }
}

async function resolvePrinter(
  name: string | null,
): Promise<{ name: string } | { blocked: string }> {
  const printers = await api.print.listPrinters()
  if (printers.length === 0) return blockedBy({ kind: 'no-available-printers' })
  if (name === null) return { blocked: printTestPageNoPrinter }
  if (printers.some((printer) => printer.name === name)) return { name }
  return blockedBy({ kind: 'selected-printer-missing', printerName: name })
}

function blockedBy(params: PrecheckIssue['params']): { blocked: string } {
  return { blocked: printPrecheckMessage({ code: params.kind, params }) }
}

function send(
  { html, pageSize, copies }: BatchDocument,
  printerName: string,
  settings: PrintSettings,
) {
  return copies
    ? api.print.printRaster(html, printerName, pageSize, copies, { settings })
    : api.print.printSilent(html, printerName, pageSize, { settings })
}

function failure(printerName: string | null, detail: unknown): TestPageNotice {
  writeLog('error', '打印测试页', { detail })
  return { kind: 'failed', text: printTestPageFailed(printerName) }
}
