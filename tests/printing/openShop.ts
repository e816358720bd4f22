/*
 * Sets up a scratch folder with a project file and its preferences, then starts the program on
 * them with the spooler's environment. Both files are written before the start, since the program
 * gets their folder and path as it is launched. The caller receives the spooler's helpers together
 * with the running program and its page, once the page shows the file name.
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Project } from '@/core/document/records'
import { scratchFolder } from '@/testing/scratchFolder'
import { pressCtrl, shownFile } from '../harness/mainWindow'
import { readProject } from '../harness/projectFiles'
import { useProgram } from '../harness/useProgram'
import { useSpooler } from './useSpooler'

export const [PRINTER, SPARE_PRINTER] = ['TSC_TE244', 'TSC_TTP345']

/** The program with a project open and two printers, whose batches pass only when the test says so. */
export async function openShop(
  project: Project,
  preferences = {},
  brand?: 'norlune',
  moreEnv = {},
) {
  const folder = scratchFolder()
  const { env, ...spooler } = await useSpooler(folder, [PRINTER, SPARE_PRINTER])
  const fileName = `order.${brand ? 'nrlp' : 'bvkp'}`
  const path = join(folder, fileName)
  writeFileSync(path, JSON.stringify(project))
  writeFileSync(join(folder, 'config.json'), JSON.stringify({ preferences }))
  // Entries of `moreEnv` win over the spooler's where both name the same variable.
  const program = useProgram({
    brand,
    dataFolder: folder,
    env: { ...env, ...moreEnv },
    files: [path],
  })
  const page = await program.mainPage()
  await shownFile(page, fileName)

  async function saved() {
    await pressCtrl(page, 's')
    await shownFile(page, fileName)
    const { printLogs, sheet } = readProject(path)
    // Quantities are read from the third cell of each row.
    return { printLogs, quantities: sheet.rows.map(({ cells }) => cells[2]) }
  }
  return { ...spooler, folder, fileName, program, page, saved }
}
