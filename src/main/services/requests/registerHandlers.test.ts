import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest'
import { jobResult } from '@bridge/testing/jobResult'
import { openProgram } from '../testing/openProgram'

let run: ReturnType<typeof openProgram>
beforeEach(() => (run = openProgram()))
afterEach(() => run.end())

const snapshot = { sheet: {}, printConfig: {}, label: {}, template: null }
describe('a request', () => {
  const level = '参数 level 必须是 info / warn / error 之一，收到：debug'
  it.each([
    ['main', 'window:close', ['Main'], '参数 name 必须是 main / preview 之一，收到：Main'],
    ['main', 'log:write', ['debug', ''], level],
    ['main', 'log:write', ['info', ''], '参数 message 必须是非空字符串'],
    ['main', 'window:setProjectTitle', ['', 1], 'isDirty 必须是布尔值'],
    ['main', 'designer:sheetChanged', [{}], '参数 previewSnapshot 缺少有效字段'],
    ['main', 'store:set', ['preferences.__proto__.x', 1], '配置项 key 不在白名单内'],
    ['preview', 'designer:sheetChanged', [snapshot], '仅主窗口可操作工程生命周期'],
    ['preview', 'print:beginJob', [{}], '打印作业缺少有效字段'],
    ['main', 'print:beginJob', [{ ...jobResult, jobId: '../job' }], '参数 jobId 格式无效'],
    ['preview', 'preview:locateRow', [''], '参数 rowId 必须是非空字符串'],
    ['main', 'preview:locateRow', ['r1'], '仅预览窗口可请求定位表格行'],
    ['preview', 'print:settleJobs', [['job']], '仅主窗口可操作工程生命周期'],
    ['preview', 'update:install', [], '仅主窗口可操作工程生命周期'],
    ['preview', 'diagnostics:reveal', ['/报告.txt'], '仅主窗口可操作工程生命周期'],
    // Silence would look like success.
    ['main', 'no:channel', [], '没有这个请求通道：no:channel'],
    ['main', 'cloud:toString', [], '没有这个请求通道：cloud:toString'],
  ] as const)('from %s on %s %j is rejected', async (window, channel, args, message) => {
    await expect(run.ask(run[window], channel, ...args)).rejects.toThrow(message)
  })

  it('from a frame inside a page is refused', async () => {
    await expect(run.askFromFrame(run.main, 'store:get', 'preferences')).rejects.toThrow()
    await expect(run.askFromFrame(run.main, 'window:projectReady')).rejects.toThrow()
  })
})

describe('the windows', () => {
  it('carry the project in their title and share its data', async () => {
    await run.ask(run.main, 'window:setProjectTitle', '春款.bvkp', true)
    expect(run.main.title).toMatch(/ — 春款\.bvkp \*$/)

    await run.ask(run.main, 'designer:sheetChanged', snapshot)
    expect(run.preview.sent).toEqual([{ channel: 'window:onDataChanged', payload: snapshot }])
  })

  it('close when a page asks, the main one only after its own page agrees', async () => {
    await run.ask(run.main, 'window:projectReady')
    await run.ask(run.preview, 'window:close', 'main')
    await run.ask(run.preview, 'window:close', 'preview')
    expect(run.preview.isDestroyed()).toBe(true)
    expect(run.main.sent.at(-1)?.channel).toBe('window:closeRequested')
    expect(run.main.isDestroyed()).toBe(false)
    await run.ask(run.main, 'window:completeClose')
    expect(run.main.isDestroyed()).toBe(true)
  })

  it.each([
    { displays: 'cannot be asked', refresh: () => Promise.reject(new Error('no window')) },
    { displays: 'do not answer', refresh: () => new Promise<void>(() => {}) },
  ])('open also when the displays $displays', async ({ refresh }) => {
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    onTestFinished(() => void vi.useRealTimers())
    run.preview.close()
    run.shell.screen.refresh = refresh
    const opened = run.ask(run.main, 'window:openPreview')
    await vi.advanceTimersByTimeAsync(1000)
    await opened
    expect(run.program.windows.getPreviewWindow()).not.toBeNull()
  })

  it('run the clipboard commands that the main window asks for', async () => {
    await run.ask(run.main, 'window:edit', 'paste')
    await expect(run.ask(run.main, 'window:edit', 'undo')).rejects.toThrow('copy / cut / paste')
    await expect(run.ask(run.preview, 'window:edit', 'copy')).rejects.toThrow()
    expect(run.main.commands).toEqual(['paste'])
  })

  it('pass on which row the preview window wants to see', async () => {
    await run.ask(run.preview, 'preview:locateRow', 'r1')
    expect(run.main.sent).toEqual([{ channel: 'preview:onLocateRow', payload: 'r1' }])
    expect(run.main.commands).toEqual(['show', 'focus'])
  })
})

describe('a question', () => {
  const sizes = [50, 30, 60.5, 40]
  it.each([
    ['window:confirmSave', [], ['save', 'discard', 'cancel', 'cancel']],
    ['window:confirmRecovery', [], [true, false, false]],
    ['window:confirmTemplateLabelSize', sizes, ['current', 'imported', 'cancel', 'cancel']],
  ])('%s has an answer for every button, and for none', async (channel, args, answers) => {
    for (const [button, answer] of answers.entries()) {
      run.press(button)
      expect(await run.ask(run.main, channel, ...args)).toBe(answer)
    }
    expect(run.boxes[0]).toMatchObject({ defaultButton: 0, cancelButton: answers.length - 2 })
  })

  it('about label sizes shows both, and none is asked about a size that cannot be', async () => {
    await run.ask(run.main, 'window:confirmTemplateLabelSize', ...sizes)
    expect(run.boxes[0]?.detail).toBe('当前工程：50 × 30 mm\n模板文件：60.5 × 40 mm')
    // The sizes are judged before the sender.
    await expect(
      run.ask(run.preview, 'window:confirmTemplateLabelSize', 50, 30, 0, 40),
    ).rejects.toThrow('标签尺寸必须是大于 0 的有限数字')
    expect(run.boxes).toHaveLength(1)
  })
})
