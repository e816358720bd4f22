import { createPinia, setActivePinia } from 'pinia'
import { onTestFinished, vi } from 'vitest'
import { page } from 'vitest/browser'
import { h, nextTick, ref } from 'vue'
import type {
  ConcernChoice,
  PrintJobOutcome,
  PrintJobReport,
  PreviewSnapshot,
  PrintResult,
  ShownConcern,
} from '@bridge/records'
import { createEmptyProject } from '@/core/document/fillDefaults'
import type { LabelElement, Template } from '@/core/document/records'
import { loadLabelTools } from '@/core/rendering/labelTools'
import { newElement } from '@/core/templates/newElement'
import { mountComponent } from '@/testing/mountComponent'
import PreviewApp from '../PreviewApp.vue'

const COLUMNS = [
  { key: 'A', name: '品名', width: 90, isBlank: false },
  { key: 'B', name: '条码', width: 90, isBlank: false },
  { key: 'C', name: '数量', width: 90, isBlank: false },
]

export function boundElement(type: 'field' | 'barcode' | 'qrcode', columnKey: 'A' | 'B') {
  const columnBinding = { columnKey, columnName: columnKey === 'A' ? '品名' : '条码' }
  const [y, height] = type === 'field' ? [2, 6] : [9, 20]
  return newElement(type, { x: 3, y }, { columnBinding, width: 44, height }, [])
}

export function templateOf(name: string, elements: LabelElement[], heightMm = 30): Template {
  const { label, meta } = createEmptyProject(50, heightMm)
  return { id: name, name, createdAt: meta.createdAt, updatedAt: meta.updatedAt, label, elements }
}

/** Rows of name, barcode and quantity on labels of 50 × 30 mm. */
export function snapshotOf(rows: string[][], more: Partial<PreviewSnapshot> = {}): PreviewSnapshot {
  const { sheet, printConfig, label } = createEmptyProject(50, 30)
  return {
    sheet: {
      ...sheet,
      columns: COLUMNS,
      rows: rows.map((cells, index) => ({ id: `row_${index}`, checked: true, cells })),
    },
    printConfig: { ...printConfig, qtyColumnKey: 'C', rangeMode: 'all' },
    label,
    template: templateOf('吊牌', [boundElement('field', 'A'), boundElement('barcode', 'B')]),
    loadId: 'first',
    ...more,
  }
}

/** The preview window's page. The test plays the main process, and lets each batch through. */
export async function openPreview(first: PreviewSnapshot) {
  const calls: string[] = []
  const openings = new Map<string, PrintJobReport>()
  const reports: PrintJobReport[] = []
  const batches: ((result: PrintResult) => void)[] = []
  const stored: Record<string, unknown> = {
    'preferences.printerName': 'TSC',
    'preferences.printBatchSize': 10,
  }
  let receive: ((snapshot: PreviewSnapshot) => void) | undefined
  /** What the main window has to tell before the next job is let in. */
  let overdue: PreviewSnapshot | null = null
  /** What the main window answers to each start. */
  let concerns: readonly ShownConcern[] = []
  vi.stubGlobal('api', {
    log: { write: async () => {} },
    store: {
      get: async (key: string) => stored[key],
      set: async (key: string, value: unknown) => void (stored[key] = value),
    },
    print: {
      listPrinters: async () => [{ name: 'TSC' }],
      printRaster: () => new Promise((resolve) => batches.push(resolve)),
      async beginJob(opening: PrintJobReport) {
        openings.set(opening.jobId, opening)
        if (overdue) receive?.(overdue)
        overdue = null
        return { admitted: true }
      },
      withdrawJob: async (jobId: string) => void openings.delete(jobId),
      async endJob(jobId: string, outcome: PrintJobOutcome) {
        const opening = openings.get(jobId)
        if (opening) reports.push({ ...opening, ...outcome })
        return true
      },
    },
    preview: {
      onDataChanged(callback: typeof receive) {
        receive = callback
        callback?.(first)
        return () => {}
      },
      findConcerns: async () => concerns,
      chooseAction: async ({ concernId, action }: ConcernChoice) =>
        void calls.push(`${concernId} ${action}`),
      locateRow: async (rowId: string) => void calls.push(`locate ${rowId}`),
    },
    window: { onCloseRequested: () => () => {}, closePreview: async () => calls.push('close') },
  })
  onTestFinished(() => void vi.unstubAllGlobals())
  await Promise.all([page.viewport(1024, 700), loadLabelTools()])
  setActivePinia(createPinia())
  const app = ref<InstanceType<typeof PreviewApp>>()
  mountComponent(() => h(PreviewApp, { ref: app })).host.style.height = '700px'

  return {
    stored,
    calls,
    reports,
    batches,
    renderCalls: () => app.value?.render.stats().renderCalls,
    async send(snapshot: PreviewSnapshot) {
      receive?.(snapshot)
      await nextTick()
    },
    concern: (...found: ShownConcern[]) => void (concerns = found),
    sendAtStart: (snapshot: PreviewSnapshot) => void (overdue = snapshot),
    async passBatch() {
      const pass = await vi.waitUntil(() => batches.shift(), { timeout: 10_000 })
      pass({ success: true, failureReason: null })
    },
  }
}
