/*
 * Folds finished jobs into a project, each job working on the project that the one before it left.
 * Recorded quantity changes are written first, then what the records themselves still take off,
 * and at the end the used numbers and the logs are added. The project passed in is not changed.
 */
import type { AutoClearPatch } from '../autoClear/autoClearPatches'
import { restQuantityPatches } from '../autoClear/restQuantities'
import { usedQuantityPatches } from '../autoClear/usedQuantities'
import type { Project } from '../document/records'
import { withUsedNumbers } from '../serial/serialConfig'
import { joinBetweenReprints, type JobSum } from './jobSum'

/** The project of a file, once it has been told of jobs that ended without its page, oldest first. */
export function withJobs(
  project: Project,
  jobs: readonly JobSum[],
  options: { readonly clearsQuantities: boolean },
): Project {
  return joinBetweenReprints(jobs).reduce((told, sum) => withSum(told, sum, options), project)
}

function withSum(
  project: Project,
  { records, numbers, quantities }: JobSum,
  { clearsQuantities }: { readonly clearsQuantities: boolean },
): Project {
  const { sheet, printConfig, printLogs } = project
  const rows = [...sheet.rows]
  const { columns } = sheet
  const write = (patches: readonly AutoClearPatch[]) => {
    // With clearing switched off no cell is written, yet numbers and logs are still taken over.
    // Patches for a row that is gone are skipped.
    for (const { rowIndex, colIndex, value } of clearsQuantities ? patches : []) {
      const row = rows[rowIndex]
      if (row) rows[rowIndex] = { ...row, cells: row.cells.with(colIndex, value) }
    }
  }
  write(usedQuantityPatches(quantities, sheet, printConfig.qtyColumnKey))
  records.forEach((record, index) => {
    // Each record is judged with the logs before it and with the rows as already patched, so two
    // records of one sum do not start from the same quantity.
    const before = [...printLogs, ...records.slice(0, index)]
    write(restQuantityPatches(record, before, { columns, rows }, printConfig))
  })
  return {
    ...project,
    sheet: { ...sheet, rows },
    printConfig: withUsedNumbers(printConfig, numbers),
    printLogs: [...printLogs, ...records],
  }
}
