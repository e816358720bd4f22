/*
 * Runs the functions of one module inside Wine and checks from outside what they return, print and
 * write. One CUPS server and one Windows are started for all tests, and `call` starts a new
 * Windows process each time, so between two calls only what is stored in that Windows or on disk
 * survives. Print jobs leave Wine through `CUPS_SERVER` and are fetched with `takeJob`. The tests
 * share this state and run in order; the last one ends the Windows session, so a new test belongs
 * before it.
 */
import { execFileSync } from 'node:child_process'
import { randomBytes } from 'node:crypto'
import { copyFileSync, existsSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import bwip from 'bwip-js/node'
import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest'
import { scratchFolder } from '@/testing/scratchFolder'
import { windowsNode } from '../../scripts/windows/binaries.mjs'
import { startCups, type TestCups } from '../cups/startCups'
import { scan } from '../printing/scanner'
import type * as System from './inside/system'
import { buildForWindows } from './windowsScript'
import { startWine, windowsPath, type Wine } from './wine'

let cups: TestCups
let wine: Wine
let call: Awaited<ReturnType<typeof buildForWindows<typeof System>>>
beforeAll(async () => {
  cups = await startCups({ printers: ['TSC_TE244', 'Label'] })
  const driver = fileURLToPath(new URL('labelPrinter.ppd', import.meta.url))
  // Without `-h` the command would go to the machine's default print server instead of the one
  // started for this test.
  execFileSync('/usr/sbin/lpadmin', ['-h', cups.server, '-p', 'Label', '-P', driver], {
    stdio: 'pipe',
  })
  wine = await startWine({ CUPS_SERVER: cups.server })
  call = await buildForWindows(wine, new URL('inside/system.ts', import.meta.url))
})
afterAll(() => Promise.all([wine.stop(), cups.stop()]))

describe('printing', () => {
  it('lists the printers', async () => {
    const printers = await call('listPrinters', [])
    expect(printers.map(({ name }) => name).toSorted()).toEqual(['Label', 'TSC_TE244'])
  })

  it('sends a raw job byte for byte', async () => {
    // NUL, 0x1A and the lone line feed are bytes that a text-mode path would change or stop at.
    // The random part covers the other values and makes the job too large for one small write.
    const job = Buffer.concat([Buffer.from('CLS\r\n\0\x1a\n'), randomBytes(3_000_000)])
    await call('sendRawJob', ['TSC_TE244', job])
    expect((await cups.takeJob()).data.equals(job)).toBe(true)
  })

  it('prints a bitmap whose barcode can be read', async () => {
    const [width, height] = [480, 160]
    const pixels = drawBarcode('LOT-2026-0042', width, height)
    expect(await call('printBitmap', ['Label', pixels, width, height])).toBe(203)
    expect(await scan(printPostScript((await cups.takeJob()).data))).toEqual(['LOT-2026-0042'])
  })
})

it('keeps a secret from one run to the next', async () => {
  // Encrypting and decrypting are two processes, so a key that lived only in memory would fail
  // here. The Chinese characters show that the text encoding survives too.
  const data = await call('encrypt', ['口令 token'])
  expect(data.includes('token')).toBe(false)
  expect(await call('decrypt', [data])).toBe('口令 token')
})

it('reads the same device identity in every run', async () => {
  const read = () => call('readMachineIdentity', [''])
  const [first, second] = await Promise.all([read(), read()])
  expect(first).toMatch(/^\w+:.{8,}/)
  expect(second).toBe(first)
})

it('saves a project and the settings over files that are held open', async () => {
  // This is the counter-check: `plainRename` must report EPERM, which proves that the files were
  // really held. Without it, the expected contents would say nothing about saving over an open
  // file.
  const plainRename = expect.stringContaining('EPERM')
  expect(await call('writeHeldFiles', [])).toEqual([
    { plainRename, content: '新' },
    { plainRename, content: { hasLaunched: true } },
  ])
})

it('runs no powershell.exe of the working folder, and takes a silent one for no answer', async () => {
  const workingFolder = scratchFolder()
  // Node stands in for PowerShell because it rejects `-NoProfile` with a message of its own. The
  // call by bare name must show that message, which proves that the planted program can be found;
  // the other two results must be free of it.
  copyFileSync(windowsNode(), join(workingFolder, 'powershell.exe'))
  const planted = 'bad option: -NoProfile'
  const { byBareName, dialog, states } = await call('usePowerShell', [], { workingFolder })
  expect(byBareName).toContain(planted)
  expect(dialog).toContain('PowerShell gave no answer')
  expect(dialog + states).not.toContain(planted)
})

it('names the lock by a secret of the data folder', async () => {
  const [first, again, other] = await call('lockAddresses', [])
  expect(again).toBe(first)
  expect(other).not.toBe(first)
})

it('spells a drive as the browser does', async () => {
  expect(await call('fileAddress', ['c:\\a b\\c.html'])).toBe('file:///C:/a%20b/c.html')
})

it('finds windows, gives one an owner and takes its frame away', async () => {
  expect(await call('handleWindows', [])).toEqual({
    titles: ['主窗口', '对话框'],
    isOwned: true,
    inside: [0, 0, 480, 300],
    workArea: { x: 0, y: 0, width: 1920, height: 1080 },
    isMarked: true,
  })
})

// Last: whatever else runs on this Windows ends too.
it('has the time to settle when the session ends, and ends then', async () => {
  // The report is the only channel to the running program: it writes under the Windows path, while
  // this side polls the same file. The session may end only once the file exists, or nothing would
  // be there to settle.
  const report = join(scratchFolder(), 'report')
  const running = call('settleAtSessionEnd', [windowsPath(report)])
  await vi.waitUntil(() => existsSync(report), 30_000)
  // The program looks out for it only some time after its start, and later on a busy machine.
  await vi.waitUntil(async () => {
    await wine.run('wineboot', ['--end-session'])
    return readFileSync(report, 'utf8') !== 'open'
  }, 90_000)
  // `call` rejects on an exit code other than 0, so this also checks that the program ended
  // properly after settling.
  await running
  expect(readFileSync(report, 'utf8')).toBe('settled')
})

function drawBarcode(text: string, width: number, height: number): Buffer {
  // oxlint-disable-next-line import/no-named-as-default-member -- the named export is a symbology
  const [symbol] = bwip.raw('code128', text, {})
  const row = Buffer.alloc(width * 4, 255)
  let x = 40
  // The widths alternate between bar and space, starting with a bar, and a module is two pixels
  // wide. Widths 2, 1, 1 blacken pixels 40 to 43, leave 44 and 45 white and blacken 46 and 47. The
  // 40 pixels in front are the quiet zone a scanner needs.
  for (const [index, modules] of (symbol && 'sbs' in symbol ? symbol.sbs : []).entries()) {
    if (index % 2 === 0) row.fill(0, x * 4, (x + 2 * modules) * 4)
    x += 2 * modules
  }
  return Buffer.concat(Array.from({ length: height }, () => row))
}

/** The dots that a printer of 203 dpi makes of it. */
function printPostScript(input: Buffer) {
  const [widthDots, heightDots] = [1648, 2374]
  const options = ['-q', '-sDEVICE=pbmraw', '-r203', `-g${widthDots}x${heightDots}`, '-o', '-', '-']
  // Counting from the end skips the PBM header, whatever its length. A row is 1648 / 8 = 206 bytes
  // without padding; `isBlack` relies on this when it numbers the bits across rows.
  const rows = execFileSync('gs', options, { input }).subarray((-widthDots / 8) * heightDots)
  // In PBM a set bit is black, and the highest bit is the leftmost dot. For x = 10, y = 1 the bit
  // number is 1658: byte 207, mask 0x20.
  const isBlack = (x: number, y: number) =>
    (rows.readUInt8((y * widthDots + x) >> 3) & (0x80 >> (x & 7))) !== 0
  return { widthDots, heightDots, isBlack }
}
