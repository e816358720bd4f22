import type { PrintJobReport } from '../printJobs/jobReport'
import { readJobTemplateReport } from '../printJobs/jobTemplates'
import type { AutoClearPatch } from './autoClearPatches'
import { planAutoClear } from './planAutoClear'

type Change = readonly [text: string, next: string]

/** By quantity cell, what became of each text that it had. It grows with the rows, not with the jobs. */
export type UsedQuantities = ReadonlyMap<string, readonly Change[]>

interface Sheet {
  readonly columns: readonly { readonly key: string }[]
  readonly rows: readonly { readonly id: string; readonly cells: readonly string[] }[]
}

/** A reprint uses up none. */
export function usedQuantitiesOf(report: PrintJobReport): UsedQuantities {
  if (report.purpose === 'reprint') return new Map()
  const { submissionOrder } = readJobTemplateReport(report) ?? {}
  const { rows } = planAutoClear({ ...report, submissionOrder })
  const used = new Map<string, readonly Change[]>()
  for (const { rowId, qtyCellAtStart, action } of rows) {
    if (action.kind === 'keep' && action.reason === 'not-printable') continue
    const left = action.kind === 'keep' ? qtyCellAtStart : action.target
    used.set(cellOf(report.qtyColumnKey, rowId), [[qtyCellAtStart, left]])
  }
  return used
}

/** One after the other: whoever typed something between them did so after what the first has left. */
export function joinUsedQuantities(first: UsedQuantities, then: UsedQuantities): UsedQuantities {
  if (first.size === 0) return then
  const joined = new Map(first)
  for (const [cell, later] of then) {
    const earlier = first.get(cell) ?? []
    const left = later[0]?.[1] ?? ''
    const changed = earlier.map(([text]): Change => [text, left])
    const added = later.filter(([text]) => nextOf(earlier, text) === undefined)
    joined.set(cell, [...changed, ...added])
  }
  return joined
}

function nextOf(changes: readonly Change[], text: string): string | undefined {
  return changes.find(([before]) => before === text)?.[1]
}

/** Whatever the user has changed since stays as the user left it. */
export function usedQuantityPatches(
  used: UsedQuantities,
  { columns, rows }: Sheet,
  qtyColumnKey: string | null,
): AutoClearPatch[] {
  const colIndex = columns.findIndex(({ key }) => key === qtyColumnKey)
  if (qtyColumnKey === null || colIndex < 0) return []
  return rows.flatMap(({ id, cells }, rowIndex) => {
    const value = nextOf(used.get(cellOf(qtyColumnKey, id)) ?? [], cells[colIndex] ?? '')
    return value === undefined || value === cells[colIndex] ? [] : [{ rowIndex, colIndex, value }]
  })
}

function cellOf(columnKey: string, rowId: string): string {
  return `${columnKey} ${rowId}`
}
