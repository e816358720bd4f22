import { positionsRead } from '@/core/document/columnBinding'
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
 * What its labels say, and how many there are of each: the same for whoever has only written a note
 * beside them. Running numbers go on by themselves.
 */
export function orderedLabels({ sheet, printConfig, label, template, ...more }: Order): string {
  const { columns, rows } = sheet
  const { templates, multiTemplateMode } = more
  const elements = (templates ?? [template]).flatMap((one) => one?.elements ?? [])
  const positions = positionsRead(elements, columns)
  const qtyColumnIndex = qtyColumnIndexOf(columns, printConfig.qtyColumnKey)
  const labels = rows.flatMap((row, index) => {
    if (!isInPrintRange(printConfig, index, row)) return []
    const { count } = countOfCells(row.cells, qtyColumnIndex, printConfig.multiplier)
    return count > 0 ? [[count, positions.map((position) => row.cells[position])]] : []
  })
  return JSON.stringify([labels, label, template, templates, multiTemplateMode])
}
