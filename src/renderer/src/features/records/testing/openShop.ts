/*
 * Runs the renderer's stores on a page from `openPage` and plays a user's steps on them, with a
 * printer that is only a function. `openShop` starts a program, fills and saves a project, and
 * returns the steps. Whatever prints goes through `follow`, which puts a new `takeBatch` in place
 * and then starts the job; `takeBatch` gathers the labels and decides how the job ends. The steps
 * share `now`, the running program, which `restart` exchanges for a new one on the same data
 * folder. After a power cut the old job never returns, so `restart` has to come before further
 * steps.
 */
import { createPinia, disposePinia, setActivePinia } from 'pinia'
import { onTestFinished, vi } from 'vitest'
import { effectScope, nextTick } from 'vue'
import type { PrintResult } from '@bridge/records'
import type { ElementSource, PrintLog } from '@/core/document/records'
import { openingReport } from '@/core/printJobs/jobReport'
import { labelSourceOf } from '@/core/printJobs/labelSource'
import { loadLabelTools } from '@/core/rendering/labelTools'
import { newElement } from '@/core/templates/newElement'
import { useAutoClearApplier } from '@/stores/autoClear/autoClearApplier'
import { usePreviewLinkStore } from '@/stores/preview/previewLinkStore'
import { bookJob } from '@/stores/print/bookJob'
import { useDirectPrint } from '@/stores/print/directPrint'
import { useJournalBooking } from '@/stores/print/journalBooking'
import { useUnbookedJobs } from '@/stores/print/unbookedJobs'
import { usePrintJob } from '@/stores/print/usePrintJob'
import { usePrintLogStore } from '@/stores/printLog/printLogStore'
import { useReprintStore } from '@/stores/printLog/reprintStore'
import { useProductData } from '@/stores/productData/useProductData'
import { useProjectStore } from '@/stores/project/projectStore'
import { useSettingsStore } from '@/stores/settings/settingsStore'
import { useSheetStore } from '@/stores/sheet/sheetStore'
import { useTemplateStore } from '@/stores/template/templateStore'
import type { Random } from '@/testing/seededRandom'
import { openPage } from '@main/services/testing/openPage'
// The program loads it late; here that would count against the time of whichever test is first.
import '@main/services/productData/openDataSource'
import { garments, QUANTITY } from '@tests/productData/catalogue'
import { useProductServer } from '@tests/productData/useProductServer'
import { createReprintSnapshot, type ReprintRequest } from '../reprintSnapshot'
import { useReprintDraft } from '../useReprintDraft'

const PRINTER = 'TSC'
/**
 * Set as the user's setting, handed to preview jobs and used by `courseOf` to count batches: the
 * three have to agree, or a job could be over before its planned end.
 */
const BATCH_SIZE = 10
/**
 * 'completed' holds two of the six places, so that it is drawn more often than each other end.
 */
const ENDS = ['completed', 'completed', 'stopped', 'refused', 'doubtful', 'power cut'] as const

/** So many batches come out, and then this happens to the next. */
interface JobCourse {
  readonly batches: number
  readonly end: (typeof ENDS)[number]
}

/** What a clerk sees of a job. */
export interface PrintedJob {
  /** The text of each label that came out. */
  readonly paper: readonly string[]
  /** Of labels that may be out. */
  readonly doubtful: readonly string[]
}

export type Shop = Awaited<ReturnType<typeof openShop>>

interface ShopOptions {
  /** By the names of its templates: what their labels say. */
  readonly templates: Readonly<Record<string, readonly ElementSource[]>>
  readonly articleCount: number
  readonly clearsQuantities: boolean
  readonly random: Random
  readonly note: (step: string) => void
}

/**
 * The page of the main window with the real main process and disk behind it, and a printer whose
 * labels can be read. Some thirty steps of a user take a second.
 */
export async function openShop({ templates, random, note, ...options }: ShopOptions) {
  const products = garments(options.articleCount)
  const server = await useProductServer(products)
  vi.stubEnv('VELMORA_DATASOURCE_DEV_URL', server.url)
  await loadLabelTools()
  vi.stubGlobal('document', { createElement: () => ({ getContext: () => TEXT_MEASURE }) })
  let takeBatch: (labels: string[]) => Promise<PrintResult>
  let now = await startProgram()
  await setUp()
  // Reads `now` only when the test ends, so after a restart it is the latest program that is
  // closed.
  onTestFinished(() => {
    leave()
    now.page.end()
  })

  async function startProgram(dataFolder?: string, path: string | null = null) {
    const page = await openPage(dataFolder)
    if (path) page.openRequests.queueAssociatedOpenRequest({ path, startEmpty: false })
    page.print.listPrinters = async () => [
      { name: PRINTER, displayName: PRINTER, isDefault: true, status: '' },
    ]
    // Looks `takeBatch` up at each call: it has no value until the first `follow`, and another one
    // with each job.
    page.print.printRaster = (html, _name, _size, copies) => takeBatch(labelsOf(html, copies))
    const [pinia, scope] = [createPinia(), effectScope(true)]
    // Has to come before the first store is asked for, since the calls below take their stores
    // from the active pinia.
    setActivePinia(pinia)
    useAutoClearApplier()
    const project = useProjectStore()
    await Promise.all([project.initialize(), useSettingsStore().load()])
    // Within the scope, which is detached from any other, so that its watchers run until `leave`
    // stops them.
    scope.run(useJournalBooking)
    const catalogue = useProductData()
    catalogue.start(() => false)
    return { page, pinia, scope, project, sheet: useSheetStore(), catalogue }
  }

  function leave(): void {
    now.catalogue.stop()
    now.scope.stop()
    now.project.dispose()
    disposePinia(now.pinia)
  }

  // Ends with a saved file, because `open` and `restart` go by the project's path. Runs once only:
  // after a restart, everything set here has to come back from disk.
  async function setUp(): Promise<void> {
    const { catalogue, page, project, sheet } = now
    const settings = useSettingsStore()
    await settings.setPrinterName(PRINTER)
    await settings.setPrintBatchSize(BATCH_SIZE)
    await settings.setAutoClearQtyAfterPrint(options.clearsQuantities)
    await catalogue.check()
    await catalogue.syncNow()
    await catalogue.load({ styleNos: null, suppliers: [] }, 'overwrite')
    sheet.setCells(products.map((_, rowIndex) => ({ rowIndex, colIndex: QUANTITY, value: '0' })))
    sheet.setPrintRange('checked')
    useTemplateStore().setTemplates(Object.entries(templates).map(templateOf), null)
    page.choose(page.path('order.nrlp'))
    await project.save()
  }

  /** Until the job has ended, or the power is gone. */
  async function follow(
    { batches, end }: JobCourse,
    job: { readonly start: () => Promise<unknown>; readonly stop: () => unknown },
  ): Promise<PrintedJob & { readonly isCut: boolean }> {
    const paper: string[] = []
    let [batch, isCut] = [0, false]
    let doubtful: string[] = []
    const powerCut = new Promise<void>((cutPower) => {
      // A promise runs its function at once, so this is in place before `job.start()` below.
      takeBatch = async (labels) => {
        // Counts from 0: with `batches` at 2, the first two calls come out and the third meets the
        // end. Just one call can match. If a job went on after that, its labels would land on
        // `paper` and show up as too many.
        const isLast = batch++ === batches
        // The stop arrives while this batch is in the printer, so its labels still come out: with
        // `batches` at 1, two batches are on paper.
        if (isLast && end === 'stopped') job.stop()
        if (!isLast || end === 'completed' || end === 'stopped') {
          paper.push(...labels)
          return { success: true, failureReason: null }
        }
        // A refused batch is surely not out, so nothing is in doubt; for the other two ends, the
        // whole batch is.
        if (end !== 'refused') doubtful = labels
        if (end !== 'power cut') {
          const mayBeOut = end === 'refused' ? undefined : 'all'
          return { success: false, failureReason: '缺纸', mayBeOut }
        }
        isCut = true
        cutPower()
        // Never settles, as no answer comes from a computer without power. The job hangs here, and
        // only `powerCut` ends the race below.
        return new Promise(() => {})
      }
    })
    await Promise.race([job.start(), powerCut])
    return { paper, doubtful, isCut }
  }

  // For 25 pieces `all` is 3. A completed job gets 3, which no call reaches as its last; another
  // end gets less than 3, so that a batch is left for it to happen to. `pieces` therefore has to
  // be what the job really prints.
  function courseOf(pieces: number): JobCourse {
    const all = Math.ceil(pieces / BATCH_SIZE)
    const end = random.pick(ENDS)
    const batches = end === 'completed' ? all : random.below(all)
    note(`  ${end} after ${batches} of ${all}`)
    return { batches, end }
  }

  /** As that window does. */
  function printInPreview(
    pieces: number,
    snapshot = usePreviewLinkStore().createPreviewSnapshot(),
  ) {
    if (!snapshot.template) throw new Error('There is no template')
    const { sheet, printConfig, label, template, ...facts } = snapshot
    const source = {
      ...labelSourceOf({ ...sheet, rowNumbers: facts.rowNumbers }, printConfig, {
        ...template,
        label,
        templates: facts.templates,
        multiTemplateMode: facts.multiTemplateMode,
      }),
      deviceName: PRINTER,
      batchSize: BATCH_SIZE,
      settings: useSettingsStore().printSettingsFor(PRINTER),
      pageTitle: '',
      precheckInput: {
        hasTemplate: true,
        templateElementCount: template.elements.length,
        availablePrinters: [PRINTER],
        selectedPrinterName: PRINTER,
        lostQtyColumnKey: null,
        issueCount: 0,
        labelWidth: label.width,
        printerMaxWidth: label.width,
      },
    }
    const opening = openingReport(source, template, { ...facts, printConfig, keepsLog: true })
    const job = usePrintJob((report) => void bookJob(report, 'preview'))
    const isFree = { isHeldBack: async () => false, isOvertaken: () => false }
    // Waits for the record too, so that `follow` does not return as soon as the last batch is out.
    const start = () => job.start(source, opening, isFree).then(job.recorded)
    return follow(courseOf(pieces), { start, stop: job.stop })
  }

  return {
    server,
    /** The page of this moment: it changes with each power cut. */
    get now() {
      // A getter, since `restart` assigns `now` anew; a plain property would stay with the first
      // program.
      return now
    },

    /** Prints in spite of labels in doubt, and answers how many were named. */
    async print(pieces: number, inSpiteOf: readonly (string | null)[] = []) {
      // The first start either prints or leaves concerns. With one that is neither
      // 'doubtful-labels' nor in `inSpiteOf`, nothing is printed and `named` stays 0; otherwise
      // the question is closed and its answer starts the job.
      const direct = useDirectPrint()
      let named = 0
      let asked: readonly string[] = []
      const start = async () => {
        await direct.start()
        // Kept before the question is closed; `concerns` in the result are those left at the end.
        const ids = direct.concerns.map(({ id }) => id)
        asked = ids
        const doubt = direct.concerns[ids.indexOf('doubtful-labels')]
        if (ids.some((id) => id !== 'doubtful-labels' && !inSpiteOf.includes(id))) return
        named = Number(doubt?.text.match(/\d+/)?.[0] ?? 0)
        if (ids.length > 0) await direct.start(direct.closeQuestion())
      }
      // The course is drawn before the start, so a job that ends at its question has used up
      // random numbers as well.
      const printed = await follow(courseOf(pieces), { start, stop: direct.stop })
      return { ...printed, named, asked, feedback: direct.feedback, concerns: direct.concerns }
    },

    printInPreview,

    /** What the dialog proposes for a record. */
    draftOf(subject: { readonly log: PrintLog } = useReprintStore().subject!) {
      const { rows, columns } = now.sheet
      const project = { templates: now.project.templates, logs: now.project.printLogs }
      return useReprintDraft({ rows, columns, ...project, ...subject })
    },

    reprint(request: ReprintRequest, pieces: number) {
      const { templates: current, printLogs } = now.project
      const nextNumbers = usePrintLogStore().nextNumbersAfter(request.originalLog)
      const snapshot = createReprintSnapshot(
        request,
        usePreviewLinkStore().createPreviewSnapshot(),
        { templates: current, printLogs, nextNumbers },
      )
      if (!snapshot) throw new Error('Its template is gone')
      return printInPreview(pieces, snapshot)
    },

    async open(path = now.project.filePath ?? ''): Promise<void> {
      // The answer "do not save" is given beforehand, for the question that unsaved changes may
      // raise on opening.
      now.page.press('不保存')
      if (!(await now.project.openProject(path))) throw new Error('It did not open')
    },

    /** After a power cut. */
    async restart(): Promise<void> {
      const { page, project } = now
      leave()
      now = await startProgram(page.dataFolder, project.filePath)
    },

    /** The project knows of all that was printed. */
    async settled(): Promise<void> {
      // Lets watchers run first, so that the bookings they begin are among those awaited next.
      await nextTick()
      await useUnbookedJobs().booked()
      await now.catalogue.check()
    },
  }
}

const TEXT_MEASURE = { measureText: (text: string) => ({ width: text.length }) }

/**
 * Takes the texts between tags, page by page, and joins them with single spaces. Two pages with
 * copies [3, 1] give four labels, the first text three times. A page without a count, or `copies`
 * that is no list, gives one label each.
 */
function labelsOf(html: string, copies: unknown): string[] {
  const counts = Array.isArray(copies) ? copies.map(Number) : []
  const pages = html.split('<div class="page">').slice(1)
  return pages.flatMap((page, index) => {
    const texts = [...page.matchAll(/>([^<>]+)</g)].map(([, text = '']) => text.trim())
    return Array<string>(counts[index] ?? 1).fill(texts.filter(Boolean).join(' '))
  })
}

/**
 * The name serves as the id, too. Elements are 6 high and begin 7 apart, at 1, 8 and 15, so they
 * do not overlap.
 */
function templateOf([name, sources]: [string, readonly ElementSource[]]) {
  const createdAt = '2026-01-01T00:00:00.000Z'
  const elements = sources.map((source, index) => ({
    ...newElement('text', { x: 1, y: 1 + index * 7 }, { width: 40, height: 6 }, []),
    source,
  }))
  return { id: name, name, createdAt, updatedAt: createdAt, elements }
}
