/*
 * Runs the export and reveal requests against a whole test program, with fixed printers and a
 * report folder of its own for each test. `exportTo` plays the save dialog and sends the request
 * from the main page, and `report` reads back what was written. The expected texts thus cover the
 * collecting, the hiding of secrets and the layout together.
 */
import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { DiagnosticsSummary, PrinterInfo } from '@bridge/records'
import { createDeviceIdentity } from '../cloud/device/deviceIdentity'
import { openProgram } from '../testing/openProgram'
import { resolveSystemName } from './collectFacts'
import './diagnosticsService'

/**
 * Holds the awkward cases on purpose: an unsaved file, a nameless column, a column name that looks
 * like a password, and a quantity column with a key alone.
 */
const SUMMARY: DiagnosticsSummary = {
  filePath: null,
  rowCount: 12,
  columnNames: ['款号', '', 'password=x'],
  templateCount: 2,
  currentTemplate: { name: '吊牌', elementCount: 7 },
  paperWidthMm: 40.5,
  paperHeightMm: 30,
  quantityColumn: { key: 'B', name: '' },
  barcodeColumn: { key: 'A', name: '款号' },
}
/**
 * The line break in the second name must come out as a space, or it would split the printer's
 * line.
 */
const PRINTERS = [
  { name: 'tsc', displayName: '车间 TSC', isDefault: false },
  { name: 'hp', displayName: '办公室\nHP', isDefault: true },
] as PrinterInfo[]

vi.stubGlobal('__BUILD_DATE__', '2026-12-10T07:07:14.769Z')

let run: ReturnType<typeof openProgram>
let folder: string
beforeEach(() => {
  run = openProgram()
  run.program.print.listPrinters = async () => PRINTERS
  folder = join(run.shell.app.dataFolder, 'reports')
  mkdirSync(folder)
})
afterEach(() => run.end())

function exportTo(name: string | null, summary: unknown = SUMMARY) {
  // A null name stands for a dialog that was closed without a choice.
  run.shell.dialogs.saveFile = async () => name && join(folder, name)
  return run.ask(run.main, 'diagnostics:export', summary)
}

async function report() {
  // The ending in capitals counts as present, so the file is read back under this very name. A
  // second report in the same test replaces the first.
  await exportTo('报告.TXT')
  return readFileSync(join(folder, '报告.TXT'), 'utf8')
}

it('writes every line of a program without an account', async () => {
  run.program.settings.set('preferences.printerName', 'tsc')
  // The same message goes in at two levels: both belong in the log section, but the info entry
  // must stay out of the recent errors.
  for (const level of ['info', 'warn']) run.program.log.write(level, '云端同步失败', '甲\n乙')
  // Replaces what differs between runs and machines. Times with milliseconds get another word than
  // those without, so the snapshot still shows which lines keep them.
  const steady = (await report())
    .replace(/\d{4}-\d\d-\d\d \d\d:\d\d:\d\d(\.\d{3})?/g, (_, ms) => (ms ? '毫秒' : '时间'))
    .replace(/(操作系统|内部版本号|系统架构)：.+/g, '$1：…')
    .replace(/"implemented":\d+/, '…')
  expect(steady).toMatchInlineSnapshot(`
    "Brenvik条码标签打印 诊断信息
    导出时间：时间

    【软件】
    版本：1.0.0
    构建日期：2026-12-10

    【系统】
    操作系统：…
    内部版本号：…
    系统架构：…
    显示缩放：100%
    屏幕分辨率：1920 x 1080

    【打印机】
    软件内选定：车间 TSC
    系统默认：办公室 HP
    已安装：车间 TSC、办公室 HP

    【当前工程】
    文件：未保存
    数据行数：12
    列名：款号、、password=[已隐藏]
    模板数：2
    当前模板：吊牌（元素 7 个）
    标签尺寸：40.5 x 30 mm
    打印数量列：B
    条码数据列：A（款号）

    【专业版】
    是否登录：否
    账号名：无
    团队名：无
    角色：无
    最后同步时间：无
    待上传记录数：0
    权限预设：无
    权限版本：未记录
    个人例外数量：未记录
    数据范围：无
    共享模板数量：0
    待上传分发记录数：0
    最近 5 条同步错误：
      毫秒 云端同步失败

    【最近 50 条运行日志】
    时间 [信息] IPC 处理器注册完成
      详细：{…,"pending":0}
    时间 [信息] 云端同步失败
      详细：甲 乙
    时间 [警告] 云端同步失败
      详细：甲 乙
    "
  `)
})

it('shows a printer that is gone by its stored name', async () => {
  expect(await report()).toContain('软件内选定：未设置\n')
  run.program.settings.set('preferences.printerName', '旧打印机')
  expect(await report()).toContain('软件内选定：旧打印机\n')
})

it('holds neither the machine code nor its hash, whoever logs them', async () => {
  const { log } = run.program
  const device = createDeviceIdentity(async () => 'board:SN20260042|ASUS|B450|cpu:BFEBFBFF', log)
  // The hash appears inside the message and the serial number in the detail, so both places are
  // checked for hiding.
  const hash = await device.readDeviceHash()
  log.error(`设备 ${hash} 未登记`, { serial: 'SN20260042' })
  expect(await report()).toContain('设备 [已隐藏] 未登记\n  详细：{"serial":"[已隐藏]"}\n')
})

it('adds the ending, but asks before that replaces a file', async () => {
  expect(await exportTo(null)).toEqual({ status: 'cancelled' })
  const path = join(folder, '笔记.txt')
  expect(await exportTo('笔记')).toEqual({ status: 'saved', path })
  writeFileSync(path, '我的笔记')
  // Answers the question about replacing the file; the export then counts as cancelled and the
  // notes must be unchanged.
  run.press(1)
  expect(await exportTo('笔记')).toEqual({ status: 'cancelled' })
  expect(readFileSync(path, 'utf8')).toBe('我的笔记')
})

it('answers a failure and leaves nothing behind', async () => {
  // A folder under the target's name makes the write fail. The listing afterwards proves that no
  // partial file stays beside it.
  mkdirSync(join(folder, '文件夹.txt'))
  expect(await exportTo('文件夹.txt')).toEqual({ status: 'failed', reason: 'EXPORT_FAILED' })
  expect([readdirSync(folder), run.logged().at(-1)]).toEqual([['文件夹.txt'], '诊断信息导出失败'])
})

it('refuses relative paths', async () => {
  // A malformed summary rejects the request itself, whereas a failed write is answered with a
  // status.
  await expect(exportTo('a', { ...SUMMARY, filePath: 'a.bvkp' })).rejects.toThrow(
    '诊断摘要字段无效',
  )
})

it('shows in the file manager what it has written, and nothing else that a page names', async () => {
  const shown: string[] = []
  run.shell.app.showInFileManager = (path) => void shown.push(path)
  await exportTo('报告.txt')
  const path = join(folder, '报告.txt')
  await run.ask(run.main, 'diagnostics:reveal', path)
  // The folder exists and holds the report, yet it is refused: only the exact path of a saved
  // export is accepted.
  await expect(run.ask(run.main, 'diagnostics:reveal', folder)).rejects.toThrow('文件路径无效')
  expect(shown).toEqual([path])
})

// Build 22000 already counts as Windows 11 while 19045 is still 10, and a version text without a
// known edition adds nothing to the name.
it.each([
  [22000, 'Windows 10 PRO for Education', 'Windows 11 专业版'],
  [19045, 'Windows 10 Home China', 'Windows 10 家庭版'],
  [17763, 'Windows Product', 'Windows 10'],
])('names build %i of %s', (build, version, name) => {
  expect(resolveSystemName(build, { platform: 'win32', version })).toBe(name)
})
