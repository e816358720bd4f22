import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { beforeEach, describe, expect, it } from 'vitest'
import { scratchFolder } from '@/testing/scratchFolder'
import { createLogService } from './logService'

let folder: string
beforeEach(() => void (folder = scratchFolder()))

const logFile = (name = 'app.log') => join(folder, 'logs', name)
const openLog = () =>
  createLogService({ folder: () => folder, now: () => new Date(2025, 0, 2, 3, 4, 5, 67) })

describe('a log line', () => {
  const cycle: Record<string, unknown> = {}
  cycle.self = cycle
  const error = Object.assign(new Error('没有纸'), {
    stack: 'Error: 没有纸\n  at print',
    token: 'x',
  })
  const bare = Object.assign(new Error('没有纸'), { stack: undefined })

  it.each([
    ['no detail', undefined, ''],
    ['a text', 'C:\\标签\r\n第二行', ' | C:\\标签 第二行'],
    ['a record', { code: 5 }, ' | {"code":5}'],
    ['null', null, ' | null'],
    ['an error with its place', error, ' | Error: 没有纸   at print'],
    ['an error in a record', { page: 2, error: bare }, ' | {"page":2,"error":"没有纸"}'],
    ['an operation', () => 1, ''],
    ['a cycle', cycle, ' | [detail 序列化失败]'],
    ['a number that JSON cannot hold', 10n, ' | [detail 序列化失败]'],
  ])('carries %s', (_, detail, ending) => {
    openLog().write('warn', '打印\n\n失败', detail)
    expect(readFileSync(logFile(), 'utf8')).toBe(
      `[2025-01-02 03:04:05.067] [WARN] 打印 失败${ending}\n`,
    )
  })

  it('is cut short when its detail has no end', () => {
    openLog().write('error', '文件操作失败', '错'.repeat(1_000_000))
    expect(readFileSync(logFile(), 'utf8')).toMatch(/ \| 错{16000}…（共 1000000 字）\n$/)
  })

  it('with an unknown level is an information', () => {
    openLog().write('fatal', '内容')
    expect(openLog().readRecent()).toMatchObject([{ level: 'info', message: '内容' }])
  })
})

describe('the log files', () => {
  it('keep the newest three when one is full, and read back across them', () => {
    const log = openLog()
    for (const message of ['一', '二', '三', '四']) {
      log.info(message)
      writeFileSync(logFile(), 'x'.repeat(2 * 1024 * 1024), { flag: 'a' })
    }
    log.error('五', '尾')

    expect(readdirSync(join(folder, 'logs')).toSorted()).toEqual([
      'app.1.log',
      'app.2.log',
      'app.log',
    ])
    expect(log.readRecent().map((entry) => entry.message)).toEqual(['三', '四', '五'])
    expect(log.readRecent(1.9)).toEqual([
      { timestamp: '2025-01-02 03:04:05.067', level: 'error', message: '五', detail: '尾' },
    ])
  })

  it('are read past damaged lines and unreadable files', () => {
    const log = openLog()
    log.info('好')
    writeFileSync(logFile(), '[没有级别] 坏\n\n[] [INFO] 坏\n', { flag: 'a' })
    mkdirSync(logFile('app.1.log'))
    expect(log.readRecent().map((entry) => entry.message)).toEqual(['好'])
  })

  it('never stop the program when they cannot be written', () => {
    writeFileSync(join(folder, 'logs'), '')
    const log = openLog()
    log.info('丢失')
    expect(log.readRecent()).toEqual([])
  })
})
