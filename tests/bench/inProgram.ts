import { mkdtempSync, writeFileSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import type { Project } from '@/core/document/records'
import { shownFile } from '../harness/mainWindow'
import { startProgram, type RunningProgram } from '../harness/startProgram'

/** Measures in a program of its own, which has the project open. */
export async function inProgram(
  project: Project,
  measure: (program: RunningProgram, main: Page) => Promise<void>,
): Promise<void> {
  const dataFolder = mkdtempSync(join(tmpdir(), 'bench-program-'))
  const path = join(dataFolder, 'tags.bvkp')
  writeFileSync(path, JSON.stringify(project))
  const program = startProgram({ dataFolder, files: [path] })
  try {
    const main = await program.mainPage()
    await shownFile(main, 'tags.bvkp')
    await measure(program, main)
  } finally {
    await program.stop()
    await rm(dataFolder, { recursive: true, force: true, maxRetries: 5 })
  }
}
