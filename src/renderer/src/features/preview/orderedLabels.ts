import { columnsRead, findColumnBinding, withoutBindings } from '@/core/document/columnBinding'
import type { LabelElement, PrintConfig, SheetColumn } from '@/core/document/records'
import { isInPrintRange } from '@/core/quantity/printRange'
import { countOfCells, qtyColumnIndexOf } from '@/core/quantity/rowCount'
import type { StoredRow } from '@/core/sheet/data/storedRow'

interface Design {
  readonly elements: readonly LabelElement[]
}

interface Order {
  readonly sheet: { readonly columns: readonly SheetColumn[]; readonly rows: readonly StoredRow[] }
  readonly printConfig: PrintConfig
  readonly label: unknown
  readonly template: Design | null
  readonly templates?: readonly Design[]
  readonly multiTemplateMode?: unknown
}

/**
 * What its labels say, and how many there are of each: the same for whoever has only sorted the table
 * or written a note beside them. Running numbers go on by themselves.
 */
export function orderedLabels({ sheet, printConfig, label, template, ...more }: Order): string {
  const { columns, rows } = sheet
  const { templates = [template], multiTemplateMode } = more
  const positions = templates
    .flatMap((one) => one?.elements ?? [])
    // Elements of a kind that only newer versions know may have no source.
    .flatMap(({ source }: Partial<LabelElement>) => (source ? columnsRead(source) : []))
    .map((column) => findColumnBinding(columns, column).index)
  const qtyColumnIndex = qtyColumnIndexOf(columns, printConfig.qtyColumnKey)
  const labels = rows.flatMap((row, index) => {
    if (!isInPrintRange(printConfig, index, row)) return []
    const { count } = countOfCells(row.cells, qtyColumnIndex, printConfig.multiplier)
    const texts = positions.map((position) => row.cells[position])
    return count > 0 ? JSON.stringify([count, texts]) : []
  })
  const designs = templates.map((one) => ({ label, ...one }))
  return JSON.stringify([labels.toSorted(), designs, multiTemplateMode], withoutBindings)
}
