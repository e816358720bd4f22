import { columnsRead, findColumnBinding, withoutBindings } from '@/core/document/columnBinding'
import type { LabelElement, LabelLayout, PrintConfig, SheetColumn } from '@/core/document/records'
import { labelSourceOf } from '@/core/printJobs/labelSource'
import { countOfCells } from '@/core/quantity/rowCount'
import type { StoredRow } from '@/core/sheet/data/storedRow'

interface Design {
  readonly elements: readonly LabelElement[]
}

interface Order {
  readonly sheet: { readonly columns: readonly SheetColumn[]; readonly rows: readonly StoredRow[] }
  readonly printConfig: PrintConfig
  readonly label: LabelLayout
  readonly template: Design | null
  readonly templates?: readonly Design[]
  readonly multiTemplateMode?: unknown
}

/**
 * What its labels say, and how many there are of each: the same for whoever has only sorted the table
 * or written a note beside them. Running numbers go on by themselves.
 */
export function orderedLabels({ sheet, printConfig, label, template, ...more }: Order): string {
  const printed = labelSourceOf(sheet, printConfig, { label, elements: [] })
  const { templates = [template], multiTemplateMode } = more
  const positions = templates
    .flatMap((one) => one?.elements ?? [])
    // Elements of a kind that only newer versions know may have no source.
    .flatMap(({ source }: Partial<LabelElement>) => (source ? columnsRead(source) : []))
    .map((column) => findColumnBinding(sheet.columns, column).index)
  const labels = printed.rows.flatMap(({ cells }) => {
    const { count } = countOfCells(cells, printed.qtyColumnIndex, printed.multiplier)
    const texts = positions.map((position) => cells[position])
    return count > 0 ? JSON.stringify([count, texts]) : []
  })
  const designs = templates.map((one) => ({ label, ...one }))
  return JSON.stringify([labels.toSorted(), designs, multiTemplateMode], withoutBindings)
}
