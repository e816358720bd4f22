import { afterEach, describe, expect, it, vi } from 'vitest'
import { nextTick, watch } from 'vue'
import type { PrintJobReport } from '@bridge/records'
import { statusMessageTexts } from '@/config/statusMessageTexts'
import { formatAutoClearResult } from '@/core/autoClear/autoClearResult'
import type { LabelLayout, Project } from '@/core/document/records'
import { newElement } from '@/core/templates/newElement'
import { orderProject } from '@/testing/orderProject'
import { printBatchSubmissionFailed, printerNotSelected } from '@/utils/errorMessages'
import { useAutoClearApplier } from '../autoClear/autoClearApplier'
import { usePreviewLinkStore } from '../preview/previewLinkStore'
import { useDoubtfulLabels } from '../printLog/doubtfulLabels'
import { usePrintLogStore } from '../printLog/printLogStore'
import { useSettingsStore } from '../settings/settingsStore'
import { useSheetStore } from '../sheet/sheetStore'
import { useDirectPrint } from './directPrint'
import { bookJob } from './bookJob'
import { usePrintStore } from './printStore'
import { openPrintingPage } from './testing/openPrintingPage'

afterEach(() => void vi.useRealTimers())

/** Rows "a", "b" and so on with these quantities. */
function orderOf(quantities: string[], templateNames?: string[]): Project {
  const rows = quantities.map((quantity, index) => ['abcd'.charAt(index), 'SKU', quantity])
  return orderProject(rows, templateNames)
}

function withLabel(project: Project, templateIndex: number, change: Partial<LabelLayout>): Project {
  project.templates[templateIndex]!.label = { ...project.label, ...change }
  return project
}

/** Each label shows the number of its piece and of its row, going on from job to job. */
function numbered(project: Project): Project {
  const counter = (increment: 'piece' | 'row', prefix: string) => ({
    ...newElement('text', { x: 1, y: 1 }, { width: 30 }, []),
    source: {
      mode: 'serial',
      start: 1,
      step: 1,
      padLength: 1,
      increment,
      prefix,
      suffix: '',
      emptyBehavior: 'hide',
      columnKey: '',
      columnName: '',
    } as const,
  })
  for (const template of project.templates) {
    template.elements = [counter('piece', `${template.name}#`), counter('row', '/')]
  }
  project.printConfig.serialContinuation = { enabled: true, nextPieceIndex: 10, nextRowIndex: 0 }
  return project
}

const reportOf = (more: Partial<PrintJobReport> = {}): PrintJobReport => ({
  jobId: 'job',
  purpose: 'print',
  reprintOf: null,
  status: 'stopped',
  startedAt: new Date().toISOString(),
  finishedAt: new Date().toISOString(),
  printerName: 'TSC',
  templateId: 'template_0',
  templateName: '吊牌',
  labelSize: '50 × 30 mm',
  rangeMode: 'all',
  qtyColumnKey: 'C',
  barcodeColumnKey: '',
  multiplier: 1,
  submittedPieces: 2,
  plannedPieces: 5,
  rows: [{ rowId: 'row_0', qtyCellAtStart: '5', plannedPieces: 5 }],
  serial: { version: 1, today: '2026-01-01', pieceOffset: 10, rowOffset: 0 },
  ...more,
})

async function printing(project: Project, preferences?: object, mode?: 'row' | 'template') {
  const page = await openPrintingPage(project, preferences)
  const direct = useDirectPrint()
  if (mode) {
    usePrintStore().setSelectedTemplateIds(project.templates.map(({ id }) => id))
    usePrintStore().setMultiTemplateMode(mode)
  }
  return { ...page, direct, started: direct.start() }
}

describe('the batches of a job', () => {
  it.each([
    { method: 'tspl', cols: 1, pages: ['a', 'b'], copies: [7, 1] },
    { method: 'legacy', cols: 1, pages: [...'aaaaaaab'], copies: undefined },
    { method: 'tspl', cols: 2, pages: ['aa', 'ab'], copies: [3, 1] },
  ])('go by $method, $cols across, as $pages', async ({ method, cols, pages, copies }) => {
    const { batch } = await printing(withLabel(orderOf(['7', '1']), 0, { cols }), {
      printMethod: method,
    })
    expect(await batch(0)).toMatchObject({ pages, copies })
  })

  it('wait for a long undo', async () => {
    const rows = Array.from({ length: 20_000 }, (_, row) => [`${row}`, 'SKU', '1'])
    const { direct, started } = await printing(orderOf([]))
    await started
    const sheet = useSheetStore()
    sheet.importRows('overwrite', ['品名', '条码', '数量'], rows)
    const all = { startRowIndex: 0, endRowIndex: 19_999, startColIndex: 0, endColIndex: 2 }
    sheet.clearCells([all])
    const undone = sheet.undo()
    const isHalfTold = usePreviewLinkStore()
      .updatePreview()
      .then(() => sheet.historyBusy)
    void direct.start()
    await undone
    expect(await isHalfTold).toBe(false)
    await vi.waitUntil(() => direct.busy)
    expect(direct.progress.totalPieces).toBe(20_000)
  })

  it('number a row alike in every template, and move the next start on by one template', async () => {
    const { batch, project } = await printing(
      numbered(orderOf(['2', '', '1'], ['A', 'B'])),
      {},
      'row',
    )
    const sent = await batch(0)
    expect(sent.pages.join(' ')).toBe('A#11/1 A#12/1 B#11/1 B#12/1 A#13/3 B#13/3')
    await sent.answer()
    expect(project.printLogs).toMatchObject([
      { rowQuantities: [2, 0, 1], plannedPieces: 6, multiTemplateMode: 'row' },
    ])
    expect(project.printConfig.serialContinuation).toMatchObject({
      nextPieceIndex: 13,
      nextRowIndex: 3,
    })
  })

  it('wait for other paper, but not for the same', async () => {
    const project = withLabel(orderOf(['1'], ['A', 'B', 'C']), 2, { width: 60 })
    const { batch, batches, direct } = await printing(project, {}, 'template')
    await (await batch(0)).answer()
    expect(batches).toMatchObject([{ copies: [2], widthMm: 50 }])
    expect(direct.paperChange).toEqual({ templateNames: ['C'], widthMm: 60, heightMm: 30 })
    direct.resume()
    expect([direct.paperChange, (await batch(1)).widthMm]).toEqual([null, 60])
  })

  it('take their order into the backup once the first is out', async () => {
    const { backups, batch, sheet } = await openPrintingPage(orderOf(['12', '']))
    sheet.setCell(1, 2, '13')
    void useDirectPrint().start()
    const first = await batch(0)
    expect(backups).toEqual([])
    await first.answer()
    await vi.waitUntil(() => backups.length > 0)
    expect(JSON.parse(backups[0]!).sheet.rows[1].cells[2]).toBe('13')
  })

  it('never run in two loops, whatever is pressed while one is in flight', async () => {
    const { batch, batches, direct, project } = await printing(orderOf(['25']))
    const first = await batch(0)
    direct.pause()
    direct.resume()
    await direct.start()
    await first.answer()
    direct.stop()
    expect([batches.length, direct.close(), direct.isUnderWay]).toEqual([2, false, true])
    await (await batch(1)).answer()
    expect(project.printLogs).toMatchObject([{ status: 'stopped', submittedPieces: 20 }])
    expect([batches.length, direct.close(), direct.isUnderWay]).toEqual([2, true, false])
  })

  it.each([
    { mayBeOut: undefined, cols: 1, doubtfulPieces: 0 },
    { mayBeOut: 3, cols: 1, doubtfulPieces: 3 },
    { mayBeOut: 3, cols: 2, doubtfulPieces: 6 },
    { mayBeOut: 'all', cols: 2, doubtfulPieces: 10 },
  ] as const)(
    'stay due when nobody knows of them, and are named: $mayBeOut pages, $cols across',
    async ({ mayBeOut, cols, doubtfulPieces }) => {
      const { batch, project, quantities } = await printing(
        withLabel(orderOf(['25']), 0, { cols }),
        { printMethod: 'tspl' },
      )
      await (await batch(0)).answer()
      await (await batch(1)).answer('超时', mayBeOut)
      expect(project.printLogs).toMatchObject([{ status: 'failed', submittedPieces: 10 }])
      expect([useDoubtfulLabels().pieces, quantities()]).toEqual([doubtfulPieces, ['15']])
    },
  )

  it('do not leave while another job prints', async () => {
    const { admission, ...page } = await openPrintingPage(orderOf(['2']))
    const direct = useDirectPrint()
    admission.admitted = false
    watch(() => direct.busy, direct.stop, { flush: 'sync', once: true })
    await direct.start()
    expect([direct.feedback, direct.progress.state, direct.isUnderWay]).toEqual([
      statusMessageTexts.jobOpen,
      'idle',
      false,
    ])
    expect([page.batches, page.project.printLogs]).toEqual([[], []])
  })

  it('do not leave when another job has used up their quantities meanwhile', async () => {
    const { admission, ...page } = await openPrintingPage(orderOf(['5']))
    const direct = useDirectPrint()
    admission.meanwhile = () => void bookJob(reportOf(), 'preview')
    await direct.start()
    expect([direct.feedback, page.batches, page.quantities()]).toEqual([
      statusMessageTexts.overtaken,
      [],
      ['3'],
    ])
    admission.meanwhile = () => {}
    void direct.start()
    expect(await page.batch(0)).toMatchObject({ copies: [3] })
  })

  it('end with a sentence when a printer gives no reason', async () => {
    const { batch, direct } = await printing(orderOf(['1']))
    await (await batch(0)).answer('')
    expect(direct.progress.failureReason).toBe(printBatchSubmissionFailed('TSC'))
  })

  it('do not leave when a QR Code is too long, whose row is named', async () => {
    const project = orderProject([['长'.repeat(1500), '', '1']])
    const columnBinding = { columnKey: 'A', columnName: '品名' }
    project.templates[0]!.elements = [newElement('qrcode', { x: 1, y: 1 }, { columnBinding }, [])]
    const { batches, direct, started } = await printing(project)
    await started
    expect(batches).toEqual([])
    expect(direct.feedback).toMatch(/^第 2 行：二维码的内容太长[^a-z]+$/)
  })
})

describe('a start', () => {
  it.each([
    { project: orderOf(['1']), preferences: { printerName: null }, says: printerNotSelected },
    { project: withLabel(orderOf(['1']), 0, { cols: 3 }), says: '一行排 3 张时总宽是 154 毫米' },
    {
      project: withLabel(orderOf(['1'], ['A', 'B']), 1, { width: 60 }),
      says: 'A 50 × 30 mm、B 60 × 30 mm',
    },
    { project: orderOf(['600000'], ['A', 'B']), says: '这次合计 1200000 张' },
  ])('is refused with "$says"', async ({ project, preferences, says }) => {
    const page = await printing(project, preferences, 'row')
    await page.started
    expect(page.direct.feedback).toContain(says)
    expect([page.batches, page.project.printLogs, page.direct.isUnderWay]).toEqual([[], [], false])
  })

  it('goes by the printer that the other window chose before this one came to the front', async () => {
    const { stored, batches } = await openPrintingPage(orderOf(['1']))
    const direct = useDirectPrint()
    stored.set('printerName', 'Zebra')
    useSettingsStore().followPrinterName()
    await direct.start()
    expect([direct.feedback, batches]).toEqual([expect.stringContaining('「Zebra」'), []])
  })

  it.each([
    { changed: 'a cell', change: () => useSheetStore().setCell(1, 0, '羽绒服') },
    {
      changed: 'the choice of templates',
      change: () => usePrintStore().setSelectedTemplateIds([]),
    },
  ])('is no longer called refused when $changed is changed', async ({ change }) => {
    const project = withLabel(orderOf(['1', '1'], ['A', 'B']), 1, { width: 60 })
    const { direct, started } = await printing(project, {}, 'row')
    await started
    await nextTick()
    expect(direct.feedback).not.toBeNull()
    change()
    await nextTick()
    expect(direct.feedback).toBeNull()
  })
})

describe('the end of a job', () => {
  it('clears in one undo step, follows a moved column and leaves what the user changed', async () => {
    const { batch, sheet, quantities } = await printing(orderOf(['3件', '2', '1', '9件']))
    const first = await batch(0)
    sheet.insertColumns(0, 1)
    sheet.setCell(1, 3, '7')
    sheet.deleteRows([2])
    await first.answer()
    await (await batch(1)).answer('缺纸')
    expect(quantities(3)).toEqual(['0件', '7', '5件'])
    expect(formatAutoClearResult(useAutoClearApplier().lastAutoClearResult!)).toBe(
      '已把 1 行的数量归零，按 Ctrl+Z 可撤销；另有 1 行改成了剩余数量；2 行在打印过程中被改过，没有归零',
    )
    await sheet.undo()
    expect(quantities(3)).toEqual(['3件', '7', '9件'])
  })

  it('is recorded with the columns where they stand after a move meanwhile', async () => {
    const { batch, project, sheet } = await printing(orderOf(['1']))
    const sent = await batch(0)
    sheet.insertColumns(0, 1)
    await sent.answer()
    expect(project.printLogs).toMatchObject([
      { barcodeColumnKey: 'C', qtyColumnKey: 'D', rowSnapshots: [{ barcodeValue: 'SKU' }] },
    ])
  })

  it('clears nothing when another column has become the quantity column', async () => {
    const { batch, sheet, quantities } = await printing(orderOf(['3']))
    const sent = await batch(0)
    sheet.setQtyColumn('A')
    await sent.answer()
    expect(quantities()).toEqual(['3'])
  })

  it('moves serials and quantities on also when no record is kept', async () => {
    const { batch, project, quantities } = await printing(numbered(orderOf(['2'])), {
      keepPrintLogs: false,
    })
    await (await batch(0)).answer()
    expect([project.printLogs, quantities()]).toEqual([[], ['0']])
    expect(project.printConfig.serialContinuation).toMatchObject({ nextPieceIndex: 12 })
  })

  it('writes nothing into a project that was opened meanwhile', async () => {
    const { batch, open, project } = await printing(numbered(orderOf(['2'])))
    const sent = await batch(0)
    await open(numbered(orderOf(['2'])))
    await sent.answer()
    expect([project.isDirty, project.printLogs]).toEqual([false, []])
  })

  it.each([
    { what: 'a later version of its project', cloud: undefined, state: 'stopped' },
    {
      what: "its office's next revision",
      cloud: {
        kind: 'task',
        teamId: 'team',
        userId: 'me',
        taskId: 'task',
        revision: 2,
        templateVersionId: 'template',
        datasetVersionId: 'dataset',
      },
      state: 'idle',
    },
  ])('is $state on the screen with $what', async ({ cloud, state }) => {
    const { batch, direct, open, project } = await printing(orderOf(['3']))
    await (await batch(0)).answer('缺纸')
    await open({ ...project.snapshot(), cloud })
    expect(direct.progress.state).toBe(state)
  })

  it('leaves the screen after 6 seconds in which nobody holds it', async () => {
    const { batch, direct } = await printing(orderOf(['1']))
    direct.hold(true)
    await (await batch(0)).answer()
    vi.useFakeTimers()
    direct.hold(false)
    vi.advanceTimersByTime(5000)
    direct.hold(true)
    direct.hold(false)
    vi.advanceTimersByTime(5999)
    expect(direct.progress.state).toBe('completed')
    vi.advanceTimersByTime(1)
    expect(direct.progress.state).toBe('idle')
  })
})

describe('a report of the preview window', () => {
  const REPRINT = {
    jobId: 'again',
    purpose: 'reprint',
    reprintOf: 'job',
    qtyColumnKey: 'D',
  } as const

  it('is booked once, and its reprint uses up nothing', async () => {
    const { project, quantities } = await openPrintingPage(numbered(orderOf(['5'])))
    const reports = [reportOf(), reportOf(), reportOf(REPRINT)]
    expect(reports.map((report) => bookJob(report, 'preview'))).toEqual([true, false, true])
    expect(project.printLogs).toMatchObject([
      { id: 'job', reprintOf: null },
      { id: 'again', reprintOf: 'job', qtyColumnKey: 'C' },
    ])
    expect(quantities()).toEqual(['3'])
    expect(project.printConfig.serialContinuation).toMatchObject({ nextPieceIndex: 12 })
  })

  it('is booked whatever the clock said when the project was opened', async () => {
    const { project } = await openPrintingPage(orderOf(['5']))
    const startedAt = '2020-01-01T00:00:00Z'
    expect(bookJob(reportOf({ startedAt, loadId: project.loadId }), 'preview')).toBe(true)
  })

  it('of another project changes nothing', async () => {
    const { project } = await openPrintingPage(numbered(orderOf(['5'])))
    expect(bookJob(reportOf({ loadId: 'the project before' }), 'preview')).toBe(false)
    expect([project.isDirty, project.printLogs]).toEqual([false, []])
  })

  it('pushes the oldest of 100 records out', async () => {
    await openPrintingPage(orderOf(['5']))
    for (let job = 0; job <= 100; job++) bookJob(reportOf({ jobId: `job ${job}` }), 'preview')
    const { logs } = usePrintLogStore()
    expect([logs.length, logs[0]?.id]).toEqual([100, 'job 1'])
  })
})
