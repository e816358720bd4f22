import { mkdirSync, readFileSync } from 'node:fs'
import { userInfo } from 'node:os'
import { join } from 'node:path'
import { beforeEach, expect, it } from 'vitest'
import { scratchFolder } from '@/testing/scratchFolder'
import { createScriptedDesktop } from '../testing/scriptedDesktop'
import { createFatalErrors } from './fatalErrors'

let folder: string
beforeEach(() => void (folder = scratchFolder()))

function start({ isReady }: { isReady: boolean }) {
  const ends: unknown[] = []
  const { shell } = createScriptedDesktop(folder)
  const app = Object.assign(shell.app, {
    isReady: () => isReady,
    showErrorBox: (title: string, message: string) => ends.push([title, message]),
    exit: (code: number) => ends.push(code),
  })
  return { ends, errors: createFatalErrors(app, () => new Date(2026, 0, 2, 3, 4, 5)) }
}

it('reports an error of the start, names the report and ends the program', () => {
  const { ends, errors } = start({ isReady: false })
  errors.recordBootStep('进程启动')
  errors.recordBootStep('读取配置')
  errors.handleFatalError('没有显示器', { shouldExit: true })

  const path = join(folder, 'velmora-boot-error.log')
  const lines = readFileSync(path, 'utf8').split('\n')
  expect(lines.filter((_, line) => ![2, 3, 4].includes(line))).toEqual([
    '='.repeat(64),
    '崩溃时间：2026-01-02 03:04:05',
    '最后完成的启动步骤：读取配置（2026-01-02 03:04:05）',
    '已完成的启动步骤：进程启动@2026-01-02 03:04:05 → 读取配置@2026-01-02 03:04:05',
    '错误名称：string',
    '错误消息：没有显示器',
    '错误堆栈：',
    '（抛出的不是 Error 对象，没有堆栈）',
    '',
    '',
  ])
  expect(ends).toEqual([['软件启动失败', expect.stringContaining(`\n${path}\n`)], 1])
})

it('reports beside the report of another user', () => {
  const { ends, errors } = start({ isReady: false })
  // As closed to us as that user's file.
  mkdirSync(join(folder, 'velmora-boot-error.log'))
  errors.handleFatalError(new Error('一'), { shouldExit: true })
  const path = join(folder, `velmora-boot-error-${userInfo().uid}.log`)
  expect(readFileSync(path, 'utf8')).toContain('错误消息：一')
  expect(ends).toEqual([['软件启动失败', expect.stringContaining(`\n${path}\n`)], 1])
})

it('goes on after the window has shown, and reports every later error', () => {
  const { ends, errors } = start({ isReady: true })
  errors.recordBootStep('主窗口已显示')
  errors.markBootCompleted(async () => {})
  errors.handleFatalError(new Error('一'), { shouldExit: false })
  errors.handleFatalError(new TypeError('二'), { shouldExit: false })

  const report = readFileSync(join(folder, 'boot-error.log'), 'utf8')
  expect(report.match(/^(最后完成|已完成|错误名称|错误消息).*$/gm)).toEqual([
    '最后完成的启动步骤：主窗口已显示（启动已完成，本次崩溃发生在运行期）',
    '已完成的启动步骤：（无）',
    '错误名称：Error',
    '错误消息：一',
    '最后完成的启动步骤：主窗口已显示（启动已完成，本次崩溃发生在运行期）',
    '已完成的启动步骤：（无）',
    '错误名称：TypeError',
    '错误消息：二',
  ])
  expect(ends).toEqual([])
})

it('ends a running program when its work is saved, or cannot be', async () => {
  for (const outcome of [Promise.resolve(), Promise.reject(new Error('磁盘'))]) {
    const { ends, errors } = start({ isReady: true })
    errors.markBootCompleted(() => outcome)
    errors.handleFatalError(new Error('一'), { shouldExit: true })
    expect(ends).toEqual([])
    await expect.poll(() => ends).toEqual([['软件启动失败', expect.anything()], 1])
  }
})

it.each([
  { code: 'ENOSPC', syscall: 'write', text: /^磁盘空间已经不够了/ },
  { code: 'EACCES', syscall: 'open', path: '/data/lock', text: /「\/data\/lock」，但那里不能写入/ },
  { code: 'EEXIST', syscall: 'mkdir', path: '/data', text: /「\/data」，但那里不能写入/ },
])('says in a sentence that the disk refuses: $code', ({ text, ...facts }) => {
  const { ends, errors } = start({ isReady: false })
  errors.handleFatalError(Object.assign(new Error(facts.code), facts), { shouldExit: true })
  expect(ends).toEqual([['软件启动失败', expect.stringMatching(text)], 1])
})
