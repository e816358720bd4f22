/*
 * Reads driver settings from a played Windows whose driver writes a given text to a file. The
 * tests check which lines are kept, when a second reading comes from memory, and that failures
 * come back as an answer with nothing left open or on the disk.
 */
import { mkdtempSync, readdirSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { recordWindows } from '../testing/recordedWindows'
import { createDriverSettings } from './driverSettings'

let temporary: string
beforeEach(() => {
  temporary = mkdtempSync(join(tmpdir(), 'driver-test-'))
  // On POSIX systems `tmpdir()` follows TMPDIR, so folders of the tested code land here and
  // leftovers can be seen.
  vi.stubEnv('TMPDIR', temporary)
})
afterEach(() => {
  vi.unstubAllEnvs()
  rmSync(temporary, { recursive: true })
})

/**
 * Only two lines qualify: SIZE, CODEPAGE and SET PRINTKEY are not on the list, the long SPEED has
 * 6 + 80 = 86 characters where 80 are allowed, and the last SPEED comes after CLS.
 */
const driverOutput = [
  'SIZE 40 mm,30 mm',
  ' gap 3 mm,0 mm',
  'CODEPAGE 1252',
  'SET PARTIAL_CUTTER OFF',
  'SET PRINTKEY OFF',
  `SPEED ${'4'.repeat(80)}`,
  'CLS',
  'SPEED 6',
].join('\r\n')
const lines = ['gap 3 mm,0 mm', 'SET PARTIAL_CUTTER OFF']

/**
 * The wait ends at once, so the 50 looks of a time-out take no real 5 seconds.
 */
const captureFrom = ({ access }: ReturnType<typeof recordWindows>) =>
  createDriverSettings(access, async () => undefined)

it('prints a blank page to a file again only when the driver has new settings', async () => {
  const windows = recordWindows({ driverOutput })
  const capture = captureFrom(windows)
  expect(await capture('TSC TE244')).toEqual({ lines, cached: false, error: null })
  expect(await capture('TSC TE244')).toEqual({ lines, cached: true, error: null })
  // One changed byte gives another fingerprint, so three readings make two documents.
  windows.printer.devmode.writeUInt8(1, 100)
  expect(await capture('TSC TE244')).toEqual({ lines, cached: false, error: null })
  expect(windows.documents.map(({ name, end }) => [name, end])).toEqual([
    ['读取驱动设置', 'printed'],
    ['读取驱动设置', 'printed'],
  ])
  expect(windows.openHandles()).toBe(0)
})

// An empty file never counts as whole and runs into the time-out, while one with only CLS is whole
// but has no settings. In the third case the played printer has another name than the one asked
// for.
it.each([
  { windows: recordWindows({ driverOutput: '' }), error: '驱动输出超时' },
  { windows: recordWindows({ driverOutput: 'CLS' }), error: '驱动输出里没有可识别的设置' },
  { windows: recordWindows({ name: 'ZD421' }), error: '驱动没有响应（CreateDC 失败）' },
  {
    windows: recordWindows({}, { EndPage: async () => 0 }),
    error: '驱动没有接受作业（EndPage 失败）',
  },
])('answers instead of failing: $error', async ({ windows, error }) => {
  const answer = await captureFrom(windows)('TSC TE244')
  expect(answer).toEqual({ lines: null, cached: false, error })
  expect(windows.openHandles()).toBe(0)
  expect(readdirSync(temporary)).toEqual([])
})
