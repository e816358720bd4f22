/*
 * Drives the job service over a scratch folder on disk, with scripted windows and a fake account
 * queue, to check that a job is booked once through kills, lost pages, unreadable files and moved
 * projects. A shop is one run of the program; restart opens another on the same folder, so the
 * journal's files are all that passes between them. The usual path is a claim for a project,
 * begin, sendBatch, end, then a claim from a later load that must find what is left to book. The
 * account's side shows in queued, the page's in what open answers.
 */
import { mkdirSync, readdirSync, renameSync, rmdirSync, utimesSync } from 'node:fs'
import { join } from 'node:path'
import { describe, expect, it } from 'vitest'
import type { PreviewUpdateFailure, PrintJobHome, PrintResult } from '@bridge/records'
import { jobResult } from '@bridge/testing/jobResult'
import { scratchFolder } from '@/testing/scratchFolder'
import { createScriptedDesktop } from '../testing/scriptedDesktop'
import type { ScriptedWindow } from '../testing/scriptedWindow'
import { createPrintJobs } from './printJobs'

const TASK: PrintJobHome['cloud'] = {
  teamId: 'team',
  userId: 'user',
  context: {
    kind: 'task',
    taskId: 'task',
    taskRevision: 1,
    templateVersionId: 't',
    datasetVersionId: 'd',
    clientAppVersion: '1',
  },
}
const ORDER: PrintJobHome = { path: '/orders/a.bvkp', createdAt: 'monday', cloud: TASK }
const OTHER: PrintJobHome = { path: '/orders/b.bvkp', createdAt: 'tuesday', cloud: null }
/** Overwritten by an order that came later. */
const LATER: PrintJobHome = { ...ORDER, createdAt: 'friday' }
/**
 * The load id ties the job to the home given by claim('first', ...); without that claim beforehand
 * the job would belong to no project.
 */
const opening = { ...jobResult, loadId: 'first' }
const out = async (): Promise<PrintResult> => ({ success: true, failureReason: null })
const refused = async (): Promise<PrintResult> => ({ success: false, failureReason: '缺纸' })
/**
 * Failed, yet the labels may have come out: its pieces count as doubtful instead of as submitted.
 */
const inDoubt = async (): Promise<PrintResult> => ({
  success: false,
  failureReason: '超时',
  mayBeOut: 'all',
})
const never = () => new Promise<PrintResult>(() => {})

/** Starts again on the same disk, as after a power cut. */
function openShop(folder = scratchFolder()) {
  const { shell } = createScriptedDesktop(folder)
  const openWindow = () => shell.openWindow({} as never) as ScriptedWindow
  const [main, preview] = [openWindow(), openWindow()]
  const queued: object[] = []
  let isQueueReadable = true
  let updatePreview: () => Promise<PreviewUpdateFailure | null> = async () => null
  const jobs = createPrintJobs({
    folder: () => folder,
    log: { error() {} } as never,
    windows: {
      getMainWindow: () => main,
      getPreviewWindow: () => preview,
      setPreviewPrinting() {},
      updatePreview: () => updatePreview(),
    } as never,
    cloud: async () =>
      ({
        async enqueueRecordOf(account: object, record: object) {
          if (!isQueueReadable) return { ok: false, code: 'INTERNAL_ERROR' }
          queued.push({ ...account, ...record })
          return { ok: true }
        },
      }) as never,
  })
  // The pieces are a running total for the job: batch(2) and then batch(5) send 2 labels and 3
  // more.
  const batch = (pieces: number) => ({ progress: { jobId: opening.jobId, pieces } })

  /** What the page books when this project opens. */
  async function open(loadId: string, home: PrintJobHome) {
    const jobIds = await jobs.claim(loadId, home)
    return (await Promise.all(jobIds.map(jobs.claimedJobs))).flat()
  }

  return {
    ...jobs,
    open,
    main,
    preview,
    queued,
    batch,
    folder: join(folder, 'print-journal'),
    files: () => readdirSync(join(folder, 'print-journal')),
    breakQueue: () => void (isQueueReadable = false),
    onUpdatePreview: (update: typeof updatePreview) => void (updatePreview = update),
    restart: () => openShop(folder),
  }
}

describe('after a kill', () => {
  it.each([
    { name: 'before the first batch', booked: null },
    {
      name: 'in the first batch',
      booked: { submittedPieces: 0, doubtfulPieces: 3 },
      answer: never,
    },
    { name: 'after a batch', booked: { submittedPieces: 3 }, answer: out },
    { name: 'after a batch that the printer refused', booked: null, answer: refused },
    {
      name: 'after a batch that failed and may be out',
      booked: { submittedPieces: 0, doubtfulPieces: 3 },
      answer: inDoubt,
    },
  ])('$name the next opening books what is out, once, and names what may be', async (example) => {
    const { booked, answer } = example
    const first = openShop()
    await first.claim('first', ORDER)
    await first.begin(first.main, opening)
    if (answer) {
      // A batch that is never answered cannot be awaited, so the wait ends as soon as its send is
      // called; by then the journal must hold it as doubtful. The other answers end the wait when
      // sendBatch is done.
      await new Promise<unknown>((leaves) => {
        const inFlight = () => (leaves(null), never())
        const sending = first.sendBatch(first.batch(3), answer === never ? inFlight : answer)
        void sending.then(leaves)
      })
    }
    expect(first.files()).toHaveLength(2)

    const second = first.restart()
    expect(await second.open('other', OTHER)).toEqual([])
    // Same path, but another createdAt, so this is another project and gets nothing.
    expect(await second.open('later', LATER)).toEqual([])
    const found = await second.open('second', ORDER)
    const pieces = booked?.submittedPieces
    expect(found).toMatchObject(booked ? [{ ...booked, status: 'stopped', loadId: 'second' }] : [])
    // A list is matched with its length: three openings have looked at the job, yet the account
    // got one record.
    expect(second.queued).toMatchObject(booked ? [{ userId: 'user', submittedPieces: pieces }] : [])
    await second.settle([opening.jobId])
    expect([await second.claim('third', ORDER), second.files()]).toEqual([[], []])
  })
})

describe('a job', () => {
  it('keeps others out until it has ended, in whichever window', async () => {
    const { begin, end, main, preview } = openShop()
    const other = { ...opening, jobId: 'other' }
    expect(await begin(preview, opening)).toMatchObject({ admitted: true })
    expect(await begin(main, other)).toEqual({ admitted: false, refusal: 'jobOpen' })
    // Not awaited: the next begin must be admitted as soon as end has been called, while the
    // booking may still be going on.
    void end(opening.jobId, opening)
    expect(await begin(main, other)).toMatchObject({ admitted: true })
  })

  it('of the preview counts as begun before its window is told the last, and waits for that', async () => {
    const { begin, claim, files, main, onUpdatePreview, preview, rowsInPrint, withdraw } =
      openShop()
    await claim('first', ORDER)
    const rowIds = opening.rows.map(({ rowId }) => rowId)
    for (const refusal of ['mainWindowSilent', null] as const) {
      onUpdatePreview(async () => {
        // Asked while begin still waits for the preview's update, so the rows must count as in
        // print before the job is admitted.
        expect(rowsInPrint('first')).toEqual(rowIds)
        return refusal
      })
      const answer = refusal ? { admitted: false, refusal } : { admitted: true }
      expect(await begin(preview, opening)).toMatchObject(answer)
    }
    await withdraw(opening.jobId)
    expect([rowsInPrint('first'), files()]).toEqual([[], []])
    // The refused begin gives true and then false, the admitted one true, and the withdrawal
    // false.
    expect(main.sent.map(({ payload }) => payload)).toEqual([true, false, true, false])
  })

  // The same project under a new load gets the result under that load's id; with another project
  // open the report keeps its own.
  it.each([
    { name: 'that is still open', shown: { loadId: 'first', home: ORDER }, told: 'first' },
    { name: 'that was opened again', shown: { loadId: 'again', home: ORDER }, told: 'again' },
    { name: 'that has given way', shown: { loadId: 'other', home: OTHER }, told: 'first' },
  ])('of the preview is told to the main window, for a project $name', async ({ shown, told }) => {
    const { begin, claim, end, main, preview, queued } = openShop()
    await claim('first', ORDER)
    await begin(preview, opening)
    await claim(shown.loadId, shown.home)
    await end(opening.jobId, { ...opening, submittedPieces: 5 })
    expect(main.sent).toMatchObject([
      { channel: 'preview:onPrintingChanged', payload: true },
      { channel: 'preview:onJobResult', payload: { loadId: told, submittedPieces: 5 } },
      { channel: 'preview:onPrintingChanged', payload: false },
    ])
    expect(queued).toMatchObject([{ userId: 'user', taskId: 'task', submittedPieces: 5 }])
  })

  it.each(['unloaded', 'closed', 'pageGone'] as const)(
    'whose page is %s ends with the batch that was on its way',
    async (event) => {
      const { begin, claim, sendBatch, batch, main, queued } = openShop()
      await claim('first', ORDER)
      await begin(main, opening)
      await sendBatch(batch(2), out)
      let answer = (_result: PrintResult) => {}
      // Held open by the test: the page goes away while the printer has yet to answer for this
      // batch.
      const last = sendBatch(batch(5), () => new Promise((resolve) => (answer = resolve)))
      main.emit(event as 'closed')
      await claim('second', ORDER)
      // The claim neither waits for the open batch nor books the job early.
      expect(queued).toEqual([])
      // Refused, so the total stays at the 2 of the first batch and does not reach 5.
      answer(await refused())
      await last
      await expect.poll(() => queued).toMatchObject([{ submittedPieces: 2 }])
      expect(main.sent).toMatchObject([{ payload: { loadId: 'second', submittedPieces: 2 } }])
      expect(await sendBatch(batch(5), out)).toMatchObject({ success: false })
    },
  )

  it('stays in the journal until its file and its account have it', async () => {
    const first = openShop()
    await first.claim('first', ORDER)
    first.breakQueue()
    await first.begin(first.main, opening)
    await first.end(opening.jobId, { ...opening, submittedPieces: 5 })
    // The project has it now, but the account's queue refused it, so the files have to stay.
    await first.settle([opening.jobId])

    const second = first.restart()
    // Nothing is left for the page, but the same claim hands the report to the queue again without
    // waiting for it, hence the polling below.
    expect(await second.claim('second', ORDER)).toEqual([])
    await expect.poll(second.files).toEqual([])
    expect(second.queued).toHaveLength(1)
  })

  it('waits 90 days for its project, and is booked even later when that is what opens', async () => {
    const first = openShop()
    await first.claim('first', ORDER)
    await first.begin(first.main, opening)
    await first.end(opening.jobId, { ...opening, submittedPieces: 5 })
    const age = () => {
      const aged = new Date(Date.now() - 91 * 24 * 60 * 60_000)
      for (const name of first.files()) utimesSync(join(first.folder, name), aged, aged)
    }
    age()
    const second = first.restart()
    await second.claim('empty', { path: null, createdAt: 'today', cloud: null })
    expect(await second.claim('second', ORDER)).toHaveLength(1)
    // The claim before this wrote a note and so made the job young again: another project's
    // opening leaves both files. Aged once more, they go.
    await first.restart().claim('other', OTHER)
    expect(first.files()).toHaveLength(2)
    age()
    await first.restart().claim('other', OTHER)
    expect(first.files()).toEqual([])
  })

  it.each([
    { name: 'notes', file: 'one.notes', isReported: true },
    { name: 'report', file: 'one.json', isReported: true },
    { name: 'report for its account', file: 'one.json', isReported: false },
  ])('waits for a $name that cannot be read, and holds back no other', async (example) => {
    const { file, isReported } = example
    const first = openShop()
    await first.claim('first', ORDER)
    if (!isReported) first.breakQueue()
    for (const jobId of ['one', 'two']) {
      const job = { ...opening, jobId, submittedPieces: 5 }
      await first.begin(first.main, job)
      await first.end(jobId, job)
    }
    const path = join(first.folder, file)
    // A folder in the file's place makes reading fail, while the name is still there to be found.
    renameSync(path, `${path}.kept`)
    mkdirSync(path)
    const second = first.restart()
    // Job one is either not claimed or answers an empty list of reports, and it stays in the
    // journal for a later opening.
    expect(await second.open('second', ORDER)).toMatchObject([{ jobId: 'two' }])
    rmdirSync(path)
    renameSync(`${path}.kept`, path)
    // Job two comes again because nothing has settled it, and the older one is first.
    const found = await second.restart().open('third', ORDER)
    expect(found.map(({ jobId }) => jobId)).toEqual(['one', 'two'])
  })

  it('follows its project to another file, and stays with its account', async () => {
    const first = openShop()
    await first.claim('first', ORDER)
    await first.begin(first.main, opening)
    // The same load id with another path means that the project has a new file: the path moves,
    // while the account noted with the job stays in spite of the null.
    await first.claim('first', { ...ORDER, path: '/orders/copy.bvkp', cloud: null })
    await first.sendBatch(first.batch(3), out)

    const second = first.restart()
    expect(await second.claim('old', ORDER)).toEqual([])
    // Another project's opening also brings the account up to date, so the record is there though
    // this claim got no job.
    expect(second.queued).toHaveLength(1)
    expect(await second.claim('new', { ...ORDER, path: '/orders/copy.bvkp' })).toHaveLength(1)
  })
})
