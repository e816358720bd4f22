import type { SheetColumn } from '@/core/document/records'
import { FIND_COLUMN, type ColumnChoice } from '@/core/quantity/columnRules'
import { moveToHeaders, writtenHeaders } from './columnMoves'
import { matchingKey } from './columns'

interface PastedHeaders {
  readonly from: readonly SheetColumn[]
  readonly to: readonly SheetColumn[]
  /** What the chosen columns were called before their headers were emptied. */
  readonly formerHeaders: ReadonlyMap<ColumnChoice, string>
}

/**
 * The column chosen for quantities or barcodes, after headers were written. With those of a
 * pasted table it goes along; where its own is gone, the new ones decide as in an import.
 */
export function choiceAfterPaste(
  choice: ColumnChoice,
  chosen: string | null,
  { from, to, formerHeaders }: PastedHeaders,
): string | null {
  const find = FIND_COLUMN[choice]
  const written = writtenHeaders(from, to)
  if (written.length < 2) return chosen
  if (chosen === null) return find(from) === null ? find(written) : null
  const position = from.findIndex(({ key }) => key === chosen)
  const { mapIndex, isSame } = moveToHeaders(from, to)
  const followed = to[mapIndex(position) ?? -1]?.key ?? null
  if (position !== -1 && isSame(position)) return followed

  const wasEmptied = from[position]?.name.trim() === ''
  const formerHeader = wasEmptied ? formerHeaders.get(choice) : undefined
  const renewed = formerHeader === undefined ? null : matchingKey(written, formerHeader)
  return renewed ?? find(written) ?? (position === -1 ? chosen : followed)
}
