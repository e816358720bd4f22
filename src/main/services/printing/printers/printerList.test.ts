/*
 * Runs the printer list against a started CUPS server and against recorded Windows calls. The
 * system's commands are replaced by shell scripts in a temporary folder, which print a prepared
 * answer and log each call. Every test gets a new folder and an empty list of warnings, and the
 * environment is restored before the folder goes.
 */
import { chmodSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { startCups } from '@tests/cups/startCups'
import { recordWindows } from '../testing/recordedWindows'
import type { WindowsAccess } from '../windows/windowsAccess'
import { createPrinterList } from './printerList'

let folder: string
let warnings: unknown[]
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'printers-'))
  warnings = []
})
afterEach(() => {
  vi.unstubAllEnvs()
  rmSync(folder, { recursive: true })
})

const createList = (windows: WindowsAccess | null) =>
  createPrinterList(windows, { warn: (message) => void warnings.push(message) })

/** Counts its calls in a file beside it. */
function installCommand(name: string, answer: string) {
  // PATH holds nothing but the folder, so the script must call cat by its full path; echo is built
  // into the shell.
  vi.stubEnv('PATH', folder)
  writeFileSync(join(folder, 'answer'), answer)
  const script = `#!/bin/sh\necho "$1" >> '${folder}/calls'\n/bin/cat '${folder}/answer'\n`
  writeFileSync(join(folder, name), script)
  chmodSync(join(folder, name), 0o755)
}
function installPowerShell(output: string) {
  const place = 'System32/WindowsPowerShell/v1.0'
  vi.stubEnv('SystemRoot', folder)
  mkdirSync(join(folder, place), { recursive: true })
  installCommand(`${place}/powershell.exe`, output)
}
/**
 * Each call ends its line with a newline, so splitting gives one piece more than there were calls.
 */
const callsOf = () => readFileSync(join(folder, 'calls'), 'utf8').split('\n').length - 1

describe('the printers of a print server', () => {
  it('are those that lp reaches, with its default', async () => {
    const cups = await startCups({ printers: ['TSC_TE244', 'ZD421'] })
    try {
      vi.stubEnv('CUPS_SERVER', cups.server)
      const list = createList(null)
      const printers = [
        { name: 'TSC_TE244', displayName: 'TSC_TE244', isDefault: true, status: '3' },
        { name: 'ZD421', displayName: 'ZD421', isDefault: false, status: '3' },
      ]
      // Without status lpstat is not asked, so this default comes from the server's own answer.
      expect(await list({ withStatus: false })).toEqual(printers)
      installCommand('lpstat', '系统默认目的位置：ZD421\n')
      // The default named by lpstat is added to the server's, so both printers carry the mark.
      printers[1]!.isDefault = true
      expect(await list({ withStatus: true })).toEqual(printers)
    } finally {
      await cups.stop()
    }
  })

  it('are none when no server answers', async () => {
    // A path is taken for a socket; connecting to this missing one fails, and the list turns that
    // into an empty one.
    vi.stubEnv('CUPS_SERVER', join(folder, 'nobody'))
    expect(await createList(null)({ withStatus: true })).toEqual([])
  })
})

describe('the printers of Windows', () => {
  const windows = recordWindows()
  const names = { name: 'TSC TE244', displayName: 'TSC TE244' }

  it.each([
    { state: { PrinterStatus: 3 }, status: '空闲' },
    { state: { PrinterStatus: 9, WorkOffline: false }, status: '9' },
    { state: { PrinterStatus: 3, WorkOffline: true }, status: '离线' },
  ])('have a state in words: $status', async ({ state, status }) => {
    // One bare object, not an array. It leaves out PDF, which therefore stays 未知.
    installPowerShell(JSON.stringify({ Name: 'TSC TE244', ...state }))
    const list = createList(windows.access)
    // Who asks meanwhile gets the same answer.
    const [answer, shared] = await Promise.all([
      list({ withStatus: true }),
      list({ withStatus: true }),
    ])
    // The same array, not just an equal one: both calls got one promise.
    expect(shared).toBe(answer)
    expect(callsOf()).toBe(1)
    expect(answer).toEqual([
      { ...names, isDefault: true, status },
      { name: 'PDF', displayName: 'PDF', isDefault: false, status: '未知' },
    ])
    // A finished list is not kept, so asking again runs the command again.
    await list({ withStatus: true })
    expect(callsOf()).toBe(2)
  })

  it('are listed without states when Windows does not tell them', async () => {
    // Empty output is no JSON, so parsing throws and the query ends in its warning.
    installPowerShell('')
    const list = createList(windows.access)
    expect(await list({ withStatus: true })).toMatchObject([{ status: '未知' }, { name: 'PDF' }])
    expect(warnings).toEqual(['查询 Windows 打印机默认与状态失败，这两项按未知显示'])
  })
})
