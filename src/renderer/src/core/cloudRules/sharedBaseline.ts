import type { SheetColumn } from '../document/records'

/** The sheet of one revision of a shared template, as the office sent it. */
export interface SharedBaseline {
  readonly distributionId: string
  readonly revision: number
  /** -1 without a quantity column. */
  readonly qtyIndex: number
  readonly columnNames: readonly string[]
  /** The cells by the row's id. */
  readonly rows: ReadonlyMap<string, readonly string[]>
}

interface Sheet {
  readonly columns: readonly Pick<SheetColumn, 'key' | 'name'>[]
  readonly rows: readonly { readonly id: string; readonly cells: readonly string[] }[]
}

export function createSharedBaseline(
  distributionId: string,
  revision: number,
  qtyColumnKey: string | null,
  { columns, rows }: Sheet,
): SharedBaseline {
  return {
    distributionId,
    revision,
    qtyIndex: columns.findIndex(({ key }) => key === qtyColumnKey),
    columnNames: columns.map(({ name }) => name),
    rows: new Map(rows.map(({ id, cells }) => [id, [...cells]])),
  }
}

/** Whether a switch to another revision would throw work away. Sorting the rows is none. */
export function sharedHasPendingWork(
  baseline: SharedBaseline | null,
  { columns, rows }: Sheet,
): boolean {
  if (!baseline) return true
  const { columnNames, qtyIndex } = baseline
  if (columns.length !== columnNames.length || rows.length !== baseline.rows.size) return true
  if (columns.some(({ name }, index) => name !== columnNames[index])) return true
  return rows.some(({ id, cells }) => {
    const sent = baseline.rows.get(id)
    return !sent || hasWork(cells, sent, qtyIndex)
  })
}

function isClearedQty(cell = ''): boolean {
  return /^(0+(\.0+)?[^0-9.]*)?$/.test(cell.trim())
}

function hasWork(cells: readonly string[], sent: readonly string[], qtyIndex: number): boolean {
  for (let index = Math.max(cells.length, sent.length) - 1; index >= 0; index--) {
    if ((cells[index] ?? '') === (sent[index] ?? '')) continue
    if (index !== qtyIndex || !isClearedQty(cells[index])) return true
  }
  return false
}
