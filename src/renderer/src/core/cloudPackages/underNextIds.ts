import type { PrintLog, Project } from '../document/records'
import { readChangedLabels } from '../printLogs/changedLabels'
import { readLogSerial } from '../serial/logSerial'
import type { ColumnPositions } from '../sheet/data/matchColumns'
import { sameArticles } from '../sheet/data/sameArticles'

type IdNow = (idBefore: string) => string

/**
 * The ids that the articles of one revision have in the next: an office may have brought its table
 * in anew. One that is gone keeps its own, unless another article has that now.
 */
export function idsInNext(before: Project, next: Project, positionsBefore: ColumnPositions): IdNow {
  const ids = new Map<string, string>()
  const now = { ...tableOf(next), hasArticleIds: true }
  const found = sameArticles(tableOf(before), now, positionsBefore)
  found.forEach((position, index) => {
    const row = before.sheet.rows[position ?? -1]
    if (row) ids.set(row.id, next.sheet.rows[index]!.id)
  })
  const taken = new Set(next.sheet.rows.map(({ id }) => id))
  return (idBefore) => {
    const id = ids.get(idBefore) ?? (taken.has(idBefore) ? crypto.randomUUID() : idBefore)
    ids.set(idBefore, id)
    return id
  }
}

function tableOf({ sheet: { columns, rows }, printConfig }: Project) {
  return { columns, rows, printConfig }
}

/** Rows and print records, which find each other by them. */
export function underNextIds(project: Project, idNow: IdNow): Project {
  const rows = project.sheet.rows.map((row) => ({ ...row, id: idNow(row.id) }))
  const printLogs = project.printLogs.map((log) => recordUnderNextIds(log, idNow))
  return { ...project, sheet: { ...project.sheet, rows }, printLogs }
}

function recordUnderNextIds(log: PrintLog, idNow: IdNow): PrintLog {
  const { rowIds, rowSnapshots, submissionOrder } = log
  if (rowIds.every((id) => idNow(id) === id)) return log
  const withId = <Entry extends { readonly rowId: string }>(entry: Entry): Entry => ({
    ...entry,
    rowId: idNow(entry.rowId),
  })
  const serial = readLogSerial(log)
  const changed = [...readChangedLabels(log).rowIds]
  return {
    ...log,
    rowIds: rowIds.map(idNow),
    ...(rowSnapshots && { rowSnapshots: rowSnapshots.map(withId) }),
    ...(submissionOrder && { submissionOrder: submissionOrder.map(withId) }),
    ...(serial?.rows && { serial: { ...serial, rows: serial.rows.map(withId) } }),
    ...(changed.length > 0 && { changedRowIds: changed.map(idNow) }),
  }
}
