import { onTestFinished } from 'vitest'
import { createSpoolerGate } from '../cups/spoolerGate'
import { startCups } from '../cups/startCups'
import { scan } from './scanner'
import { readTsplBitmaps } from './tsplBitmaps'

/** Printers for one test, whose batches pass only when it says so. `env` is for the program. */
export async function useSpooler(folder: string, printers: readonly string[]) {
  const cups = await startCups({ printers })
  onTestFinished(() => cups.stop())
  const gate = createSpoolerGate(folder)
  const env = { CUPS_SERVER: cups.server, PATH: gate.path }

  /** Lets the next batch through, and answers what the printer received. */
  async function printedBytes(whileWaiting?: () => Promise<unknown>): Promise<Buffer> {
    const letPass = await gate.nextBatch()
    await whileWaiting?.()
    await letPass()
    return (await cups.takeJob()).data
  }

  /** The same, read label by label with its count. */
  async function printed(whileWaiting?: () => Promise<unknown>): Promise<string[]> {
    const data = await printedBytes(whileWaiting)
    const codes = await Promise.all(readTsplBitmaps(data).map(scan))
    const commands = data.toString('latin1').match(/PRINT 1,\d+/g) ?? []
    return commands.map((command, index) => `${codes[index]} ${command}`)
  }

  return { cups, gate, env, printed, printedBytes }
}
