import { spawnSync } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as delay } from 'node:timers/promises'
import { isMainThread, Worker } from 'node:worker_threads'
import { writeFileAtomically } from '@main/services/files/atomicWrite'
import { queryWindowsPrinterMetadata } from '@main/services/printing/printers/windowsStates'
import { createSettingsStore } from '@main/services/settings/settingsStore'
import { windowsKit } from '@shell/app/dialogs/windows'
import { lockAddress } from '@shell/app/lockAddress'
import { createSecrets } from '@shell/app/secrets'
import { watchForSessionEnd } from '@shell/app/sessionEnd'
import { markForTaskbar } from '@shell/app/taskbarId'
import { fileAddress } from '@shell/fileAddress'
import { nativeLibrary } from '@shell/native/nativeLibrary'
import { openWin32Windows } from '@shell/native/win32Windows'

export { readMachineIdentity } from '@main/services/cloud/device/machineIdentity'
export * from './printing'
export { fileAddress }

const secrets = createSecrets({ isPackaged: true }, () => '')
const scratchFolder = () => mkdtempSync(join(tmpdir(), '吊牌 '))

export const encrypt = (text: string) => secrets.encrypt(text)
export const decrypt = (data: Buffer) => secrets.decrypt(data)

/** Reads as a virus scanner does, for a moment after it has been told that the write begins. */
const SCANNER = `
const { closeSync, openSync } = require('node:fs')
const { parentPort, workerData } = require('node:worker_threads')
const file = openSync(workerData, 'r')
parentPort.once('message', () => setTimeout(() => closeSync(file), 300))
parentPort.postMessage('held')`

export async function writeHeldFiles() {
  const folder = scratchFolder()
  async function whileHeld(name: string, write: (path: string) => unknown) {
    const path = join(folder, name)
    for (const file of [path, `${path}.other`]) writeFileSync(file, '{}')
    const scanner = new Worker(SCANNER, { eval: true, workerData: path })
    await once(scanner, 'message')
    const plainRename = await failureOf(async () => renameSync(`${path}.other`, path))
    scanner.postMessage('soon', [])
    await write(path)
    return { plainRename, content: JSON.parse(readFileSync(path, 'utf8')) }
  }
  const settings = createSettingsStore(() => folder, { warn() {} })
  return [
    await whileHeld('春装.bvkp', (path) => writeFileAtomically(path, '"新"')),
    await whileHeld('config.json', () => settings.set('hasLaunched', true)),
  ]
}

/** What comes of each way to PowerShell. */
export async function usePowerShell() {
  const stage = {
    signal: new AbortController().signal,
    raiseWindow() {},
    raiseCommand: () => () => true,
  }
  let states = ''
  await queryWindowsPrinterMetadata({ warn: (_, detail) => (states = String(detail)) })
  return {
    byBareName: String(spawnSync('powershell', ['-NoProfile']).stderr),
    dialog: await failureOf(() => windowsKit.openFile({ filters: [] }, stage)),
    states,
  }
}

/** Twice for a data folder, then for a new one at the same path. */
export async function lockAddresses() {
  const folder = scratchFolder()
  const addresses = [await lockAddress(folder), await lockAddress(folder)]
  rmSync(join(folder, 'instance.key'))
  return [...addresses, await lockAddress(folder)]
}

const WS_VISIBLE_WITH_FRAME = 0x10cf0000
const GW_OWNER = 4

export function handleWindows() {
  const { library } = nativeLibrary('user32.dll')
  const create = library.func(`intptr_t CreateWindowExW(int, str16, str16, uint32_t,
    int, int, int, int, void *, void *, void *, void *)`)
  const open = (title: string) =>
    BigInt(
      create(0, 'STATIC', title, WS_VISIBLE_WITH_FRAME, 9, 9, 480, 300, null, null, null, null),
    )
  const [owner, dialog] = [open('主窗口'), open('对话框')]
  const windows = openWin32Windows()
  windows.keepAbove(dialog, owner, { isModal: true })
  windows.removeFrame(dialog)
  const inside = new Int32Array(4)
  library.func('int GetClientRect(intptr_t, void *)')(dialog, inside)
  const identity = { id: 'com.example', name: '标签', command: 'a.exe', iconFile: 'a.exe' }
  return {
    titles: windows
      .windowsOf(process.pid)
      .map(({ title }) => title)
      .toSorted(),
    isOwned: BigInt(library.func('intptr_t GetWindow(intptr_t, int)')(dialog, GW_OWNER)) === owner,
    inside: [...inside],
    workArea: windows.workArea(),
    isMarked: markForTaskbar(owner, identity),
  }
}

function failureOf(work: () => Promise<unknown>): Promise<string> {
  return work().then(() => 'no failure', String)
}

// The thread of the program that hears of the end of the session.
if (!isMainThread) await import('@shell/app/sessionThread')

/** Tells when it has heard of that, and that it was still there a while later. */
export async function settleAtSessionEnd(report: string) {
  const programFolder = scratchFolder()
  const thread = `import(${JSON.stringify(import.meta.url)})`
  writeFileSync(join(programFolder, 'sessionThread.js'), thread)
  // Nothing else keeps this program alive.
  const life = setInterval(() => {}, 1000)
  writeFileSync(report, 'open')
  await new Promise<void>((resolve) => watchForSessionEnd(programFolder, resolve))
  writeFileSync(report, 'told')
  await delay(3000)
  writeFileSync(report, 'settled')
  clearInterval(life)
}
