import { describe, expect, it, onTestFinished, vi } from 'vitest'
import type { Api } from './api'
import { connect } from './testing/connect'

/** Pages are compiled against `Api`, but nothing keeps a wrong value from coming at run time. */
type LooseApi = { [G in keyof Api]: Record<keyof Api[G], (...args: unknown[]) => unknown> }
const loose = (api: Api) => api as unknown as LooseApi

const size = { width: 50_000, height: 30_000 }
const cycle: Record<string, unknown> = {}
cycle.self = cycle

describe('api', () => {
  it('cannot be changed by a page', () => {
    const { api } = connect()
    expect(Object.keys(api)).toEqual([
      'autosave',
      'file',
      'window',
      'designer',
      'preview',
      'store',
      'system',
      'log',
      'print',
      'export',
      'diagnostics',
      'update',
      'cloud',
      'dataSource',
    ])
    expect([api, ...Object.values(api)].every(Object.isFrozen)).toBe(true)
  })

  it.each<[string, (api: LooseApi) => unknown, unknown[]]>([
    ['a flag left out', (a) => a.file.readWithDigest('/a'), ['file:read', '/a', true, false]],
    [
      'an optional path left out',
      (a) => a.file.writeWithDigest('/a', 'x'),
      ['file:write', '/a', 'x', true, undefined],
    ],
    [
      'a file that must not exist yet',
      (a) => a.file.writeIfDigest('/a', 'x', null),
      ['file:writeIfDigest', '/a', 'x', null],
    ],
    ['an untitled project', (a) => a.autosave.check(null), ['autosave:check', null]],
    ['more arguments than it takes', (a) => a.file.read('/a', 1, 2), ['file:read', '/a']],
    ['no options', (a) => a.print.listPrinters(null), ['print:listPrinters', {}]],
    ['no value', (a) => a.store.set('splitRatio'), ['store:set', 'splitRatio', undefined]],
    ['no detail', (a) => a.log.write('info', '好'), ['log:write', 'info', '好', undefined]],
    ['an empty file name', (a) => a.export.pdf('<p>', size, ''), ['export:pdf', '<p>', size, '']],
    ['the preview window', (a) => a.window.closePreview(), ['window:close', 'preview']],
    [
      'counts in any iterable',
      (a) => a.print.printRaster('<p>', 'TSC', size, new Set([2, 1])),
      ['print:raster', '<p>', 'TSC', size, [2, 1], undefined],
    ],
    [
      'a query with more than plain data',
      (a) => a.dataSource.queryRows({ search: 'a', sort: () => 1 }),
      ['dataSource:queryRows', { search: 'a' }],
    ],
  ])('sends a request for %s', async (_, call, expected) => {
    const { api, sent } = connect()
    await call(loose(api))
    expect(sent).toEqual([expected])
  })

  it.each<[string, (api: LooseApi) => unknown]>([
    ['a blank path', (a) => a.file.read(' \t')],
    ['a path with a NUL character', (a) => a.file.exists('/a\0.bvkp')],
    ['a path that is no text', (a) => a.autosave.clear(undefined)],
    ['a passive flag that is no boolean', (a) => a.file.readWithDigest('/a', 'yes')],
    ['a blank second path', (a) => a.file.writeWithDigest('/a', 'x', ' ')],
    ['null as the expected content', (a) => a.file.writeIfUnchanged('/a', 'x', null)],
    ['content that is no text', (a) => a.autosave.write(null, { version: '1' })],
  ])('answers that a file argument is wrong: %s', async (_, call) => {
    const { api, sent } = connect()
    expect(await call(loose(api))).toEqual({ ok: false, error: { code: 'INVALID_ARGUMENT' } })
    expect(sent).toEqual([])
  })

  const levels = '参数 level 必须是 info / warn / error 之一，收到：'
  it.each<[string, (api: LooseApi) => unknown]>([
    ['参数 name 必须是 main / preview 之一，收到：Main', (a) => a.window.close('Main')],
    [`${levels}debug`, (a) => a.log.write('debug', '')],
    ['参数 message 必须是非空字符串', (a) => a.log.write('info', '')],
    ['参数 detail 必须是可序列化的值', (a) => a.log.write('info', '好', cycle)],
    ['参数 value 必须是可序列化的值', (a) => a.store.set('splitRatio', () => 1)],
    ['isDirty 必须是布尔值', (a) => a.window.setProjectTitle('a', 1)],
    [
      '参数 importedWidth 必须是大于 0 的有限数字',
      (a) => a.window.confirmTemplateLabelSize(50, 30, -1, Infinity),
    ],
    ['参数 deviceName 必须是非空字符串', (a) => a.print.printSilent('<p>', '', size)],
    ['参数 fileName 必须是字符串', (a) => a.export.pdf('<p>', size, 'a\0')],
    ['参数 dpi 只能是 203 或 300', (a) => a.export.png('<p>', size, 200, 'a')],
    ['预览数据必须是对象', (a) => a.designer.notifySheetChanged([])],
    ['打印作业缺少有效字段', (a) => a.print.beginJob({})],
    ['诊断摘要只允许包含规定的元数据字段', (a) => a.diagnostics.exportReport({ rows: [] })],
  ])('rejects without asking: %s', async (message, call) => {
    const { api, sent } = connect()
    const pending = call(loose(api))
    await expect(pending).rejects.toThrow(new TypeError(message))
    expect(sent).toEqual([])
  })

  it.each<[string, (api: LooseApi) => unknown]>([
    ['查询条件必须是对象', (a) => a.dataSource.queryRows('a')],
    ['circular', (a) => a.dataSource.queryRows(cycle)],
    ['callback 必须是函数', (a) => a.preview.onDataChanged(null)],
    ['callback 必须是函数', (a) => a.window.onCloseRequested('close')],
  ])('throws at once: %s', (message, call) => {
    expect(() => call(loose(connect().api))).toThrow(message)
  })

  it('judges the answers that pages build upon', async () => {
    const { api } = connect({ phase: 'sleeping', path: '', startEmpty: false })
    expect(await api.update.getStatus()).toEqual({ phase: 'idle' })
    expect(await api.window.takeOpenFileRequest()).toBeNull()
    await expect(api.dataSource.getStatus()).rejects.toThrow('主进程返回的资料源状态格式不对')
  })
})

describe('a subscription', () => {
  it('to a shared channel calls a function once, until it is cancelled', () => {
    const { api, fire } = connect()
    const rows: string[] = []
    const note = (rowId: string) => void rows.push(rowId)
    const cancel = api.preview.onLocateRow(note)
    const cancelAgain = api.preview.onLocateRow(note)
    fire('preview:onLocateRow', 'r1')
    cancel()
    cancelAgain()
    fire('preview:onLocateRow', 'r2')
    expect(rows).toEqual(['r1'])
  })

  it('that throws is reported, and the later ones are still called', () => {
    const reported: unknown[] = []
    vi.stubGlobal('reportError', (error: unknown) => reported.push(error))
    onTestFinished(() => void vi.unstubAllGlobals())
    const { api, fire } = connect()
    const rows: string[] = []
    api.preview.onLocateRow(() => {
      throw new Error('broken')
    })
    api.preview.onLocateRow((rowId) => rows.push(rowId))
    fire('preview:onLocateRow', 'r1')
    expect([rows, reported]).toEqual([['r1'], [new Error('broken')]])
  })

  it('to a close request calls a function as often as it subscribed, without an argument', () => {
    const { api, fire } = connect()
    const calls: unknown[][] = []
    const note = (...args: unknown[]) => void calls.push(args)
    const cancel = api.window.onCloseRequested(note)
    api.window.onCloseRequested(note)
    fire('window:closeRequested', 'ignored')
    cancel()
    cancel()
    fire('window:closeRequested')
    expect(calls).toEqual([[], [], []])
  })

  it('to the preview data gets the snapshot that came before it', () => {
    const { api, fire } = connect()
    fire('window:onDataChanged', { template: 1 })
    fire('window:onDataChanged', { template: 2 })
    const received: unknown[] = []
    api.preview.onDataChanged((snapshot) => received.push(snapshot))
    fire('window:onDataChanged', { template: 3 })
    expect(received).toEqual([{ template: 2 }, { template: 3 }])
  })

  const status = { enabled: true, login: 'logged_in', sync: 'idle', rowCount: 3, offline: false }
  it.each<
    [string, (api: Api) => (callback: (payload: unknown) => void) => unknown, unknown, unknown]
  >([
    ['preview:onLocateRow', (a) => a.preview.onLocateRow, 'r1', ''],
    ['preview:onPrintingChanged', (a) => a.preview.onPrintingChanged, false, 0],
    ['update:status', (a) => a.update.onStatusChanged, { phase: 'checking' }, { phase: 'done' }],
    [
      'dataSource:status',
      (a) => a.dataSource.onStatusChanged,
      status,
      { ...status, rowCount: '3' },
    ],
    [
      'window:openFileRequested',
      (a) => a.window.onOpenFileRequested,
      { path: '/a.bvkp', startEmpty: false },
      { path: '', startEmpty: false },
    ],
  ])('to %s never sees a malformed payload', (channel, subscribe, good, bad) => {
    const { api, fire } = connect()
    const received: unknown[] = []
    subscribe(api)((payload) => received.push(payload))
    fire(channel, bad)
    fire(channel, null)
    fire(channel, good)
    expect(received).toEqual([good])
  })
})
