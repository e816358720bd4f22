/*
 * Runs the transport from stored settings to the bytes a printer would receive. Off Windows the
 * jobs go to a CUPS server started for the tests; on Windows they go to a recorder that also plays
 * the driver's answers. openTransport builds the transport over a plain object of settings and
 * collects its log, so each test states only what is stored and which system it is on.
 */
import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest'
import { startCups, type TestCups } from '@tests/cups/startCups'
import { createPrintTransport } from './printTransport'
import { drawnPage } from './testing/drawnPage'
import { recordWindows } from './testing/recordedWindows'
import type { WindowsAccess } from './windows/windowsAccess'

const size = { widthMm: 40, heightMm: 30 }
/**
 * At 8 dots per millimetre, 40 mm by 30 mm gives 320 by 240 dots.
 */
const target = { ...size, widthDots: 320, heightDots: 240, dotsPerMm: 8 }
const page = drawnPage(target, [{ x: 0, y: 0, width: 80, height: 80 }])

function openTransport(stored: Record<string, unknown>, windows: WindowsAccess | null) {
  const log: [string, unknown][] = []
  // Information and warnings share one list, so a test that compares the whole list also notices
  // an unexpected warning.
  const write = (message: string, detail?: unknown) => void log.push([message, detail])
  const settings = { get: (key: string) => stored[key] }
  const services = { settings, log: { info: write, warn: write }, windows }
  const { openSink, preferences } = createPrintTransport(services)
  /** With the settings of this moment, as a batch that brings none is printed. */
  const open = (deviceName: string, output: 'tspl' | 'zpl') =>
    openSink({ deviceName, output, settings: preferences.settingsFor(deviceName), ...size })
  return { open, preferences, log }
}

describe('to a raw queue', () => {
  let cups: TestCups
  beforeAll(async () => {
    cups = await startCups()
    // The address is known only once the server has started, so this cannot come earlier.
    vi.stubEnv('CUPS_SERVER', cups.server)
  })
  afterAll(async () => {
    vi.unstubAllEnvs()
    await cups.stop()
  })

  it('equal labels go as one, in exactly these bytes', async () => {
    const { open } = openTransport({}, null)
    const sink = await open('TSC_TE244', 'tspl')
    expect(sink.dpi).toBe(203)
    await sink.add({ ...page, copies: 3 }, target)
    // The copied buffer has the same bytes but is another object, so the labels can only be joined
    // by comparing their content.
    await sink.add({ ...page, frame: Buffer.from(page.frame), copies: 2 }, target)
    // The bitmap takes 40 bytes × 240 rows = 9600, and the commands around it take 86.
    expect(await sink.finish()).toBe(9686)

    // A zero bit is black here: 10 bytes of 00 cover the 80 dots of the square, and 30 bytes of ff
    // leave the other 240 white. After 80 such rows, 160 rows are blank.
    const blackRow = `${'00'.repeat(10)}${'ff'.repeat(30)}`
    const bitmap = Buffer.from(blackRow.repeat(80) + 'ff'.repeat(40 * 160), 'hex')
    const setup = 'SIZE 40 mm,30 mm\r\nDIRECTION 1,0\r\nREFERENCE 0,0\r\nCLS\r\n'
    const { title, data } = await cups.takeJob()
    expect(title).toBe('TSC 快速打印')
    expect(data.toString('latin1')).toBe(
      `${setup}BITMAP 0,0,40,240,0,${bitmap.toString('latin1')}\r\nPRINT 1,5\r\n`,
    )
  })

  it('nothing goes for a batch without pages', async () => {
    const { open } = openTransport({}, null)
    const sink = await open('gone', 'zpl')
    expect(await sink.finish()).toBe(0)
  })
})

describe('on Windows', () => {
  it('the settings of ours join those of the driver', async () => {
    // No resolution is stored, which alone would mean 203; the sink must answer with the 300
    // reported by the printer instead.
    const windows = recordWindows({ dpi: 300, driverOutput: 'GAP 3 mm,0 mm\r\nDENSITY 4\r\nCLS' })
    const advanced = { density: 10, speed: 4, shiftXDot: 0, shiftYDot: 0 }
    const software = { ...advanced, referenceXDot: 0, referenceYDot: 0, mediaHandling: 'tear' }
    const stored = {
      'preferences.tscRotate180': true,
      'preferences.tscAdvancedByPrinter': { 'TSC TE244': software },
    }
    const { open, log } = openTransport(stored, windows.access)
    const sink = await open('TSC TE244', 'tspl')
    expect(sink.dpi).toBe(300)
    await sink.add(page, target)
    await sink.finish()
    const job = windows.documents.at(-1)!.data.toString('latin1')
    // Our density of 10 replaces the driver's 4, while the driver's gap stays because our settings
    // have none. The stored rotation turns DIRECTION from 1 to 0. The last empty entry comes from
    // the line break before CLS.
    expect(job.slice(0, job.indexOf('CLS')).split('\r\n')).toEqual([
      'SIZE 40 mm,30 mm',
      'GAP 3 mm,0 mm',
      'DENSITY 10',
      'SPEED 4',
      'DIRECTION 0,0',
      'SHIFT 0,0',
      'REFERENCE 0,0',
      'SET TEAR ON',
      'SET CUTTER OFF',
      '',
    ])
    const driverLines = ['GAP 3 mm,0 mm', 'DENSITY 4']
    const driver = { driverLines, driverCached: false, driverError: null }
    expect(log).toEqual([['快速打印设置来源', { source: 'software', ...driver, software }]])
  })
})

// A number in a string and a number that is not offered both fall back to 203.
it.each([
  { stored: '300', dpi: 203 },
  { stored: 600, dpi: 203 },
  { stored: 300, dpi: 300 },
])('a stored resolution of $stored means $dpi', ({ stored, dpi }) => {
  const { preferences } = openTransport({ 'preferences.printerDpi': stored }, null)
  expect(preferences.settingsFor('TSC')).toMatchObject({ output: 'tspl', dpi })
})
