import { createHash } from 'node:crypto'
import { mkdtemp, readFile, rm, stat } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as delay } from 'node:timers/promises'
import { errorMessage } from '../errorMessage'
import { readDevmode } from '../windows/devmode'
import { printBlankPageToFile } from '../windows/printBlankPage'
import type { WindowsAccess } from '../windows/windowsAccess'
import type { WindowsPrinting } from '../windows/windowsPrinting'
import { extractDriverSettingLines } from './driverLines'

const OUTPUT_WAIT_MS = 5000
const OUTPUT_POLL_MS = 100

interface DriverCapture {
  /** Null when there are none, for the reason in `error`. */
  lines: string[] | null
  cached: boolean
  error: string | null
}

/** The TSPL commands with which a printer's Windows driver applies its settings. Never throws. */
export type DriverSettings = (deviceName: string) => Promise<DriverCapture>

/**
 * Reading them costs a blank page printed to a file, so they are kept until the driver's settings
 * change.
 */
export function createDriverSettings(
  access: WindowsAccess | null,
  wait: (delayMs: number) => Promise<unknown> = delay,
): DriverSettings {
  const known = new Map<string, { fingerprint: string; lines: string[] }>()

  async function capture(windows: WindowsPrinting, deviceName: string): Promise<DriverCapture> {
    const devmode = await readDevmode(windows, deviceName)
    const fingerprint = devmode && createHash('sha1').update(devmode).digest('hex')
    const earlier = known.get(deviceName)
    if (earlier && earlier.fingerprint === fingerprint) {
      return { lines: earlier.lines, cached: true, error: null }
    }
    const output = await driverOutput(windows, deviceName, wait)
    const lines = extractDriverSettingLines(output)
    if (lines.length === 0) return failed('驱动输出里没有可识别的设置')
    if (fingerprint) known.set(deviceName, { fingerprint, lines })
    return { lines, cached: false, error: null }
  }

  return async (deviceName) => {
    if (access === null) return failed('只有 Windows 能读取驱动设置')
    try {
      return await capture(access(), deviceName)
    } catch (error) {
      return failed(errorMessage(error))
    }
  }
}

const failed = (error: string): DriverCapture => ({ lines: null, cached: false, error })

async function driverOutput(
  windows: WindowsPrinting,
  deviceName: string,
  wait: (delayMs: number) => Promise<unknown>,
): Promise<Buffer> {
  const folder = await mkdtemp(join(tmpdir(), 'tsc-driver-'))
  try {
    const path = join(folder, 'driver.prn')
    await printBlankPageToFile(windows, deviceName, path)
    await waitForOutput(path, wait)
    return await readFile(path)
  } finally {
    // A driver that still writes keeps the folder; the system clears it away some day.
    await rm(folder, { recursive: true, force: true }).catch(() => undefined)
  }
}

/** The driver writes after its document has ended; the file is whole when it stops growing. */
async function waitForOutput(path: string, wait: (delayMs: number) => Promise<unknown>) {
  let lastSize = -1
  for (let waitedMs = 0; waitedMs < OUTPUT_WAIT_MS; waitedMs += OUTPUT_POLL_MS) {
    const size = await stat(path).then(
      (file) => file.size,
      () => -1,
    )
    if (size > 0 && size === lastSize) return
    lastSize = size
    await wait(OUTPUT_POLL_MS)
  }
  throw new Error('驱动输出超时')
}
