/*
 * Opens and saves two project files with the same 20,000 rows in the running program, one whose
 * rows were printed once and one made from 120 print jobs. Both files are written before the
 * program starts, in a folder that also serves as its data folder. Each round yields the ratio of
 * the long file to the short one, and the medians of these ratios are held against the limits.
 */
import { mkdtempSync, writeFileSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { JSHandle } from 'puppeteer-core'
import { keptPrintLogs } from '@/core/printLogs/keptPrintLogs'
import { loggedJob } from '@/core/printLogs/testing/loggedJob'
import { snapshotBatchSheetRows } from '@/core/printLogs/rowSnapshots'
import { orderProject } from '@/testing/orderProject'
import { openFileName, storeOf } from '../harness/mainWindow'
import { startProgram } from '../harness/startProgram'
import { atMost, median, type BenchResult } from './benchResult'

const ROWS = 20_000
const JOBS = 120
const ROUNDS = 5
/** The file is six times as long, for 200,000 printed rows stay on record. */
const OPENING_LIMIT = 3
const SAVING_LIMIT = 2.5

interface ProjectStore {
  openProject: (path: string) => Promise<boolean>
  markDirty: () => void
  save: () => Promise<boolean>
}

/** A project that was printed for months must open and save about as fast as on its first day. */
export async function benchPrintRecords(): Promise<BenchResult[]> {
  const dataFolder = mkdtempSync(join(tmpdir(), 'bench-records-'))
  const fileOf = (jobs: number) => {
    const path = join(dataFolder, `${jobs}.bvkp`)
    writeFileSync(path, JSON.stringify(printedProject(jobs)))
    return path
  }
  const [printedOnce, printedOften] = [fileOf(1), fileOf(JOBS)]
  const program = startProgram({ dataFolder })
  try {
    const page = await program.mainPage()
    await openFileName(page)
    const project = await storeOf<ProjectStore>(page, 'project')
    const ratios: { open: number; save: number }[] = []
    // Both halves of a round run next to each other, so that a busy computer slows both.
    for (let round = 0; round < ROUNDS; round++) {
      const first = await openAndSave(project, printedOnce)
      const now = await openAndSave(project, printedOften)
      // A ratio for each round, not a ratio of medians: 300 ms against 150 ms gives 2, as would
      // 600 against 300 on a slower computer.
      ratios.push({ open: now.openMs / first.openMs, save: now.saveMs / first.saveMs })
    }
    const name = `${ROWS} rows that were printed ${JOBS} times, against once`
    return [
      atMost(`${name}: opening`, median(ratios.map(({ open }) => open)), '×', OPENING_LIMIT),
      atMost(`${name}: saving`, median(ratios.map(({ save }) => save)), '×', SAVING_LIMIT),
    ]
  } finally {
    // The program is stopped before its folder is removed; the retries cover files that are
    // released a little late.
    await program.stop()
    await rm(dataFolder, { recursive: true, force: true, maxRetries: 5 })
  }
}

function openAndSave(project: JSHandle<ProjectStore>, path: string) {
  return project.evaluate(async (store, file) => {
    const start = performance.now()
    const isOpen = await store.openProject(file)
    const opened = performance.now()
    // Marked as changed after the clock of the opening was read, so this step belongs to the
    // saving.
    store.markDirty()
    // A project that did not open is never saved, and either failure ends the measurement instead
    // of passing as a quick one.
    if (!isOpen || !(await store.save())) throw new Error(`${file} was not opened and saved`)
    return { openMs: opened - start, saveMs: performance.now() - opened }
  }, path)
}

function printedProject(jobs: number) {
  const project = orderProject(
    Array.from({ length: ROWS }, (_, row) => [`女式羽绒服 ${row}`, `SKU-${10_000 + row}`, '1']),
  )
  const { columns, rows } = project.sheet
  const rowIds = rows.map(({ id }) => id)
  const log = loggedJob({
    rowIds,
    rowSnapshots: snapshotBatchSheetRows(columns, rows, rowIds, 'B'),
    plannedPieces: ROWS,
    submittedPieces: ROWS,
  })
  // The jobs differ only in id and quantities, from 1 in each row of the first to 120 in the last.
  // Together they cover 2,400,000 printed rows; what keptPrintLogs returns of them goes into the
  // file.
  const printLogs = Array.from({ length: jobs }, (_, job) => ({
    ...log,
    id: `${job}`,
    rowQuantities: rowIds.map(() => job + 1),
  }))
  return { ...project, printLogs: keptPrintLogs(printLogs) }
}
