import type { PlannedStart } from '@bridge/records'
import { scene } from '@/config/scene'
import type { JobRow } from '@/core/printJobs/labelSource'
import { captureJobRows, plannedPiecesOf } from '@/core/printJobs/printSource'
import { countOfCells } from '@/core/quantity/rowCount'
import { sameArticles } from '@/core/sheet/data/sameArticles'
import { usePrintLogStore } from '../printLog/printLogStore'
import { useSheetStore } from '../sheet/sheetStore'
import { areQuantitiesCleared } from './labelsOutAlready'
import { printOnly } from './printOnly'
import { cameBefore, tablesOf, type SheetTable } from './sheetTables'
import type { StartConcern } from './startConcerns'

const texts = scene.startConcerns

/**
 * A table that was corrected and came again stands below the one before. One table may list an
 * article as often as it likes: that is how sizes and cartons are ordered.
 */
export function tablesTwice({ source, purpose }: PlannedStart): StartConcern | null {
  if (purpose === 'reprint') return null
  const replaced = replacedRows(source.rows.filter(isPrinted))
  if (replaced.size === 0) return null
  const isReplaced = ({ id }: JobRow) => replaced.has(id)
  const rows = source.rows.filter(isReplaced)
  const rowNumbers = source.rowNumbers.filter((_, index) => isReplaced(source.rows[index]!))
  const pieces = plannedPiecesOf(captureJobRows({ ...source, rows }), source.templates)
  const others = new Set(source.rows.filter((row) => !isReplaced(row)).map(({ id }) => id))
  const action = { text: texts.lastTableOnly, run: () => printOnly((id) => others.has(id)) }
  return { id: 'tables-twice', text: texts.tablesTwice(rowNumbers, pieces), actions: [action] }

  function isPrinted({ cells }: JobRow): boolean {
    return countOfCells(cells, source.qtyColumnIndex, source.multiplier).count > 0
  }
}

function replacedRows(rows: readonly JobRow[]): ReadonlySet<string> {
  const { recorded } = usePrintLogStore()
  const { cutRows } = useSheetStore()
  const isDue = ({ id }: JobRow) =>
    areQuantitiesCleared() ||
    cutRows.has(id) ||
    !recorded.templateIds.some((each) => recorded.lastJob(id, each)?.missing === 0)
  const tables = tablesOf(rows)
  const replaced = tables.flatMap((later) => {
    if (later.place === null || !later.rows.some(isDue)) return []
    const before = tables.filter((table) => cameBefore(table, later))
    return before.flatMap((table) => replacedBy(later, table)).filter(isDue)
  })
  return new Set(replaced.map(({ id }) => id))
}

/** Those of a table that another one lists anew. Two orders may have some articles in common. */
function replacedBy(later: SheetTable<JobRow>, earlier: SheetTable<JobRow>): readonly JobRow[] {
  const { columns, printConfig } = useSheetStore()
  const table = ({ rows }: SheetTable<JobRow>) => ({ columns, rows, printConfig })
  const found = sameArticles(table(earlier), table(later), [...columns.keys()])
  const again = found.flatMap((position) => earlier.rows[position ?? -1] ?? [])
  if (again.length * 2 < Math.min(earlier.rows.length, later.rows.length)) return []
  // Unlike a few lines that are sent anew, a whole table leaves out what is no longer ordered.
  const isWhole = later.rows.some(({ cells }, index) => {
    const former = earlier.rows[found[index] ?? -1]
    return former?.cells.every((text, column) => text === cells[column])
  })
  return isWhole && earlier.place !== null ? earlier.rows : again
}
