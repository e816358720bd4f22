import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import type { PrintResult } from '@bridge/records'
import { openProgram } from '../testing/openProgram'
import type { ExportService, PrintService } from './printServices'

const size = { width: 50_000, height: 30_000 }
const printed: PrintResult = { success: true, failureReason: null }

let jobs: unknown[][]
const takeJob = async (...job: unknown[]) => {
  jobs.push(job)
  return printed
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
  target = '/桌面/标签.pdf'
  run = openProgram({ print: printer, export: disk })
})
afterEach(() => run.end())

const printFrom = (...facts: unknown[]) =>
  run.ask(run.main, 'print:raster', '<p>', 'TSC', { ...size, extra: 1 }, [1], ...facts)

it('sends the printer what the request names, and nothing else', async () => {
  expect(await printFrom()).toEqual(printed)
  expect(jobs).toEqual([['<p>', 'TSC', size, [1], undefined]])
})

it('prints by the settings of the job, whole or not at all', async () => {
  const settings = { output: 'tspl', dpi: 300, rotate180: true, advanced: null }
  await printFrom({ settings })
  expect(jobs).toEqual([['<p>', 'TSC', size, [1], settings]])
  await expect(printFrom({ settings: { ...settings, dpi: 1 } })).rejects.toThrow(
    '参数 settings 不是有效的打印设置',
  )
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
      detail: expect.stringMatching(/^Error: 磁盘已满/),
    })
  })

  it('in another resolution is refused', async () => {
    await expect(run.ask(run.main, 'export:png', '<p>', size, 200, '')).rejects.toThrow(
      '参数 dpi 只能是 203 或 300',
    )
  })
})
