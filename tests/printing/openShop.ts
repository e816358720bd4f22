import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { onTestFinished } from 'vitest'
import type { Project } from '@/core/document/records'
import { scratchFolder } from '@/testing/scratchFolder'
import { createSpoolerGate } from '../cups/spoolerGate'
import { startCups } from '../cups/startCups'
import { pressCtrl, shownFile } from '../harness/mainWindow'
import { readProject } from '../harness/projectFiles'
import { useProgram } from '../harness/useProgram'
import { scan } from './scanner'
import { readTsplBitmaps } from './tsplBitmaps'

export const [PRINTER, SPARE_PRINTER] = ['TSC_TE244', 'TSC_TTP345']

/** The program with a project open and two printers, whose batches pass only when the test says so. */
export async function openShop(project: Project, preferences = {}, brand?: 'norlune') {
  const cups = await startCups({ printers: [PRINTER, SPARE_PRINTER] })
  onTestFinished(() => cups.stop())
  const folder = scratchFolder()
  const gate = createSpoolerGate(folder)
  const fileName = `order.${brand ? 'nrlp' : 'bvkp'}`
  const path = join(folder, fileName)
  writeFileSync(path, JSON.stringify(project))
  writeFileSync(join(folder, 'config.json'), JSON.stringify({ preferences }))
  const env = { CUPS_SERVER: cups.server, PATH: gate.path }
  const program = useProgram({ brand, files: [path], dataFolder: folder, env })
  const page = await program.mainPage()
  await shownFile(page, fileName)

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

  async function saved() {
    await pressCtrl(page, 's')
    await shownFile(page, fileName)
    const { printLogs, sheet } = readProject(path)
    return { printLogs, quantities: sheet.rows.map(({ cells }) => cells[2]) }
  }
  return { cups, folder, fileName, gate, program, page, printed, printedBytes, saved }
}
