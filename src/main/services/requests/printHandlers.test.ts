import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import type { PrintResult } from '@bridge/records'
import { jobResult } from '@bridge/testing/jobResult'
import { openProgram } from '../testing/openProgram'
import type { ExportService, PrintService } from './printServices'
import { registerHandlers } from './registerHandlers'

const size = { width: 50_000, height: 30_000 }
const printed: PrintResult = { success: true, failureReason: null }

let jobs: unknown[][]
let submit: () => Promise<PrintResult>
const takeJob = (...job: unknown[]) => {
  jobs.push(job)
  return submit()
}
const printer: PrintService = {
  listPrinters: async ({ withStatus }) => [
    { name: 'TSC', displayName: 'TSC', isDefault: withStatus, status: '' },
  ],
  printRaster: takeJob,
  printSilent: takeJob,
  printWithDialog: takeJob,
}

let target: string | null
const disk: ExportService = {
  pickPdfTarget: async () => target,
  pickPngDirectory: async () => target,
  exportPdf: async () => 3,
  exportPng: async () => {
    throw new Error('磁盘已满')
  },
}

let run: ReturnType<typeof openProgram>
beforeEach(() => {
  jobs = []
  submit = async () => printed
  target = '/桌面/标签.pdf'
  run = openProgram({ print: printer, export: disk })
})
afterEach(() => run.end())

/** What the main window was told about prints from the preview window. */
const notices = () =>
  run.main.sent
    .filter(({ channel }) => channel === 'preview:onPrintingChanged')
    .map(({ payload }) => payload)

const printFrom = (window: 'main' | 'preview', ...testPage: unknown[]) =>
  run.ask(run[window], 'print:raster', '<p>', 'TSC', { ...size, extra: 1 }, [1], ...testPage)

describe('a print', () => {
  it('reaches the printer with its size alone', async () => {
    expect(await printFrom('main')).toEqual(printed)
    expect(jobs).toEqual([['<p>', 'TSC', size, [1]]])
    expect(notices()).toEqual([])
  })

  it('from the preview window is told to the main window until its page reports the job', async () => {
    await printFrom('preview')
    registerHandlers(run.program)
    await printFrom('preview')
    expect(notices()).toEqual([true])
    await run.ask(run.preview, 'preview:jobResult', jobResult)
    expect(run.main.sent.slice(-2)).toEqual([
      { channel: 'preview:onJobResult', payload: jobResult },
      { channel: 'preview:onPrintingChanged', payload: false },
    ])
  })

  it('is over when the preview window is gone', async () => {
    await printFrom('preview')
    run.preview.emit('pageGone', { reason: 'crashed', exitCode: 1 })
    run.preview.close()
    expect(notices()).toEqual([true, false])
  })

  it('that breaks off ends the notice', async () => {
    submit = async () => {
      throw new Error('断开')
    }
    await expect(printFrom('preview')).rejects.toThrow('断开')
    expect(notices()).toEqual([true, false])
  })

  it('of a test page leaves the main window free to save', async () => {
    await printFrom('preview', true)
    await run.ask(run.preview, 'print:silent', '<p>', 'TSC', size, true)
    expect(jobs).toHaveLength(2)
    expect(notices()).toEqual([])
  })
})

it('asks printers for their status only when told so exactly', async () => {
  const isAsked = async (options: unknown) =>
    (await run.ask(run.main, 'print:listPrinters', options)) as { isDefault: boolean }[]
  expect(await isAsked({ withStatus: 'yes' })).toMatchObject([{ isDefault: false }])
  expect(await isAsked({ withStatus: true })).toMatchObject([{ isDefault: true }])
})

describe('an export', () => {
  const nothing = { path: null, pieces: 0 }

  it('answers where it went, or that nobody chose a place', async () => {
    const exportPdf = () => run.ask(run.main, 'export:pdf', '<p>', size, '标签')
    expect(await exportPdf()).toEqual({ status: 'saved', path: '/桌面/标签.pdf', pieces: 3 })
    target = null
    expect(await exportPdf()).toEqual({ status: 'canceled', ...nothing })
  })

  it('that fails is an answer and a line in the log', async () => {
    const answer = await run.ask(run.preview, 'export:png', '<p>', size, 300, '标签')
    expect(answer).toEqual({ status: 'failed', ...nothing })
    expect(run.program.log.readRecent().at(-1)).toMatchObject({
      message: '导出 PNG 失败',
      detail: '{"detail":"磁盘已满"}',
    })
  })

  it('in another resolution is refused', async () => {
    await expect(run.ask(run.main, 'export:png', '<p>', size, 200, '')).rejects.toThrow(
      '参数 dpi 只能是 203 或 300',
    )
  })
})
