import { createPinia, disposePinia, setActivePinia } from 'pinia'
import { onTestFinished, vi } from 'vitest'
import type { PrintResult } from '@bridge/records'
import { scene } from '@/config/scene'
import type { Project } from '@/core/document/records'
import { loadLabelTools } from '@/core/rendering/labelTools'
import { useAutoClearApplier } from '@/stores/autoClear/autoClearApplier'
import { useProjectStore } from '@/stores/project/projectStore'
import { useSettingsStore } from '@/stores/settings/settingsStore'
import { useSheetStore } from '@/stores/sheet/sheetStore'

export interface SentBatch {
  readonly html: string
  /** The text of each page. */
  readonly pages: string[]
  readonly copies: number[] | undefined
  readonly widthMm: number
  /** Lets the page take the answer before it returns. */
  answer(
    failureReason?: string,
    mayBeOut?: number | 'all',
    more?: { isForbidden: boolean },
  ): Promise<void>
}

const PREFERENCES = { printerName: 'TSC', printBatchSize: 10, autoClearQtyAfterPrint: true }

/** A page's real stores in a browser, with a main process whose printer answers when the test says so. */
export async function openPrintingPage(first: Project, preferences: object = {}) {
  const stored = new Map(Object.entries({ ...PREFERENCES, ...preferences }))
  const batches: SentBatch[] = []
  const logged: string[] = []
  const backups: string[] = []
  const admission = {
    admitted: true,
    refusal: 'jobOpen',
    /** Before the answer comes. */
    meanwhile() {},
  }
  let fileText = ''

  function print(html: string, _printer: string, size: { width: number }, copies?: number[]) {
    const pages = new DOMParser().parseFromString(html, 'text/html').querySelectorAll('.page')
    return new Promise<PrintResult>((resolve) => {
      batches.push({
        html,
        pages: [...pages].map(({ textContent }) => textContent),
        copies,
        widthMm: size.width / 1000,
        async answer(failureReason, mayBeOut, more) {
          resolve(
            failureReason === undefined
              ? { success: true, failureReason: null }
              : { success: false, failureReason, mayBeOut, ...more },
          )
          await new Promise((turn) => setTimeout(turn))
        },
      })
    })
  }

  const done = async () => ({ ok: true, data: { exists: false, newer: false } })
  const never = () => () => {}
  vi.stubGlobal('api', {
    print: {
      printRaster: print,
      printSilent: (...job: [string, string, { width: number }]) => print(job[0], job[1], job[2]),
      listPrinters: async () => [{ name: 'TSC' }],
      async beginJob() {
        admission.meanwhile()
        return admission
      },
      withdrawJob: done,
      endJob: async () => true,
      claimJobs: async () => [],
      settleJobs: done,
    },
    preview: { onJobResult: never, onConcernsWanted: never, onActionChosen: never },
    store: { get: async (key: string) => stored.get(key.replace('preferences.', '')), set: done },
    log: { write: async (_level: string, message: string) => void logged.push(message) },
    file: {
      readInShort: async () => ({
        ok: true,
        data: { content: fileText, sha256: 'digest', lists: '[]' },
      }),
    },
    autosave: {
      check: done,
      clear: done,
      async write(_path: string, text: string) {
        backups.push(text)
        return { ok: true }
      },
    },
    window: {
      onCloseRequested: never,
      onSettleRequested: never,
      onOpenFileRequested: never,
      takeOpenFileRequest: async () => null,
      confirmSave: async () => 'discard',
      projectReady: done,
      setProjectTitle: done,
    },
  })
  const pinia = createPinia()
  setActivePinia(pinia)
  onTestFinished(() => disposePinia(pinia))
  const [project, sheet, settings] = [useProjectStore(), useSheetStore(), useSettingsStore()]
  useAutoClearApplier()

  async function open(next: Project): Promise<void> {
    fileText = JSON.stringify(next)
    if (!(await project.openProject(`/orders/order.${scene.fileTypes.project.extension}`)))
      throw new Error('The project did not open')
  }
  await Promise.all([project.initialize(), settings.load(), loadLabelTools()])
  await open(first)

  return {
    project,
    sheet,
    batches,
    logged,
    backups,
    stored,
    /** What the main process says of the next job. */
    admission,
    open,
    /** Waits for the batch with this index. */
    batch: (index: number) => vi.waitUntil(() => batches[index], { timeout: 10_000, interval: 5 }),
    quantities: (colIndex = 2) => sheet.rows.map(({ cells }) => cells[colIndex]),
  }
}
