import { useSheetStore } from '@/stores/sheet/sheetStore'
import type { SentBatch } from './openPrintingPage'

/** A line of an order, as its user keeps it in mind. */
export interface OrderLine {
  readonly code: string
  text: string
  quantity: number
  /** Garments that have their label. */
  done: number
}

export const cellsOf = ({ text, code, quantity }: OrderLine) => [text, code, String(quantity)]

/** Below all that the sheet has. */
export function pasteBelow(
  lines: readonly OrderLine[],
  firstRow = useSheetStore().totalRows,
): void {
  const sheet = useSheetStore()
  const patches = lines.flatMap((line, index) =>
    cellsOf(line).map((value, colIndex) => ({ rowIndex: firstRow + index, colIndex, value })),
  )
  sheet.pasteRegion(patches, Math.max(0, firstRow + lines.length - sheet.totalRows))
}

/** The text of each label. */
export const labelsOf = ({ pages, copies }: SentBatch) =>
  pages.flatMap((text, index) => Array<string>(copies?.[index] ?? 1).fill(text))
