/*
 * Starts the program on a fresh copy of the sample file, so tests may change or delete it freely.
 * The same folder serves for the file and the program's settings, and the caller gets control once
 * the file's name is shown.
 */
import { copyFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { scratchFolder } from '@/testing/scratchFolder'
import { shownFile } from '../harness/mainWindow'
import type { StartOptions } from '../harness/startProgram'
import { useProgram } from '../harness/useProgram'

export const BRANDS = ['brenvik', 'norlune'] as const
export const EXTENSIONS = { brenvik: 'bvkp', norlune: 'nrlp' }

interface TagOptions extends Pick<StartOptions, 'brand' | 'env'> {
  settings?: object
}

/** The program with a copy of the sample: seven columns, five rows and one template. */
export async function openGarmentTag({ brand = 'brenvik', env, settings = {} }: TagOptions = {}) {
  const folder = scratchFolder()
  const fileName = `吊牌.${EXTENSIONS[brand]}`
  const path = join(folder, fileName)
  copyFileSync(new URL('../samples/garment-tag.bvkp', import.meta.url), path)
  // Must be written before the program starts, which gets this folder as its data folder.
  writeFileSync(join(folder, 'config.json'), JSON.stringify(settings))
  const program = useProgram({ brand, env, dataFolder: folder, files: [path] })
  const page = await program.mainPage()
  await shownFile(page, fileName)
  return { program, page, folder, fileName, path }
}
