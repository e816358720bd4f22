import type { PrintLog, Project, SheetRow } from '../document/records'
import { orderedPieces } from '../printLogs/knownPieces'
import { labelBalance } from '../printLogs/labelBalance'
import { countOfCells, qtyColumnIndexOf } from '../quantity/rowCount'
import { fixJobSerial } from '../serial/jobSerial'
import { quantityAt } from '../serial/logSerial'
import { withNumbersGoingOn } from '../serial/numbersElsewhere'
import { runningNumbersOf } from '../serial/runningNumbers'
import { withCell } from './mergedRows'
import { readRevisionMerge, recordsInForce } from './mergeRevision'
import { qtyIndexOf } from './officeChanges'

type Logs = readonly PrintLog[]

/**
 * Whoever opens an order goes on from the copy in which it was printed last, so one copy knows all
 * jobs of the others. Two that went on side by side are not put together here.
 */
export function goesOnFrom(logs: Logs, earlier: Logs): boolean {
  const knows = (known: Logs, id = '') => known.some((log) => log.id === id)
  const last = earlier.at(-1)
  return logs.length > 0 && !knows(earlier, logs.at(-1)?.id) && (!last || knows(logs, last.id))
}

/**
 * A colleague's copy for whoever goes on with it. Where quantities stay as they were after a print,
 * its user alone knew that they are done.
 */
export function handedOver(
  project: Project,
  { clearsQuantities }: { readonly clearsQuantities: boolean },
): Project {
  const { templates, printConfig } = project
  const saysWhatIsLeft = clearsQuantities && printConfig.qtyColumnKey !== null
  const due = saysWhatIsLeft ? project : withDueRows(project)
  const elements = templates.flatMap((template) => template.elements)
  const numbers = runningNumbersOf({ elements, ...project.sheet }, fixJobSerial({}, new Date()))
  return { ...due, printConfig: withNumbersGoingOn(due.printConfig, numbers) }
}

/** Without a quantity column a row is done when it has no tick. */
function withDueRows(project: Project): Project {
  const { printConfig, sheet } = project
  const printLogs = recordsInForce(project.cloud, project.printLogs)
  const qtyIndex = qtyColumnIndexOf(sheet.columns, printConfig.qtyColumnKey)
  const balance = labelBalance(printLogs)
  const lastJobs = new Map(
    printLogs
      .filter(({ reprintOf }) => reprintOf === null)
      .flatMap((log) => log.rowIds.map((rowId, index) => [rowId, { log, index }] as const)),
  )

  function due(row: SheetRow): SheetRow {
    const last = lastJobs.get(row.id)
    const { count } = countOfCells(row.cells, qtyIndex, printConfig.multiplier)
    // Another quantity was typed since, or is what was left.
    if (!last || quantityAt(last.log, last.index) !== count) return row
    const { templates, templateId } = last.log
    const templateIds = templates?.map(({ id }) => id) ?? [templateId]
    const missing = Math.max(...templateIds.map((id) => balance.missing(row.id, id)))
    if (qtyIndex === null) return { ...row, checked: row.checked && missing > 0 }
    return withCell(row, qtyIndex, `${Math.ceil(missing / printConfig.multiplier)}`)
  }

  return {
    ...project,
    sheet: { ...sheet, rows: sheet.rows.map(due) },
    printConfig: qtyIndex === null ? { ...printConfig, rangeMode: 'checked' } : printConfig,
  }
}

/** Says in the copy, for whoever goes on with it, how many labels are out. */
export function withHandoverNote(project: Project): Project {
  const logs = recordsInForce(project.cloud, project.printLogs)
  const pieces = logs.reduce((sum, log) => sum + orderedPieces(log), 0)
  const { updatedAt: at } = project.meta
  const none = { keptRows: 0, renewedRows: 0, isTemplateChanged: false }
  const carried = { at, ...readRevisionMerge(project.cloud), ...none, handedOver: pieces }
  return { ...project, cloud: { ...Object(project.cloud), carried } }
}

/** Quantities that the account has typed in its own copy, of rows that nobody has printed since. */
export function withOwnQuantities(
  joined: Project,
  { own, sent }: Record<'own' | 'sent', Project>,
): Project {
  const known = new Set(own.printLogs.map(({ id }) => id))
  const printed = new Set(
    joined.printLogs.filter(({ id }) => !known.has(id)).flatMap(({ rowIds }) => rowIds),
  )
  const [ownQuantities, sentQuantities] = [quantitiesOf(own), quantitiesOf(sent)]
  const qtyIndex = qtyIndexOf(joined)
  const rows = joined.sheet.rows.map((row) => {
    const typed = ownQuantities.get(row.id)
    const isTyped = typed !== undefined && typed !== sentQuantities.get(row.id)
    return isTyped && !printed.has(row.id) ? withCell(row, qtyIndex, typed) : row
  })
  return { ...joined, sheet: { ...joined.sheet, rows } }
}

/** By the ids of their rows. */
function quantitiesOf(project: Project): ReadonlyMap<string, string> {
  const qtyIndex = qtyIndexOf(project)
  return new Map(project.sheet.rows.map(({ id, cells }) => [id, cells[qtyIndex] ?? '']))
}
