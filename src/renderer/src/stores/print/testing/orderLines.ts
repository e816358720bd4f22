import { useSheetStore } from '@/stores/sheet/sheetStore'
import type { SentBatch } from './openPrintingPage'

/** From the first column on; rows that are missing come with it. */
export function pasteAt(firstRow: number, table: readonly (readonly string[])[]): void {
  const sheet = useSheetStore()
  const patches = table.flatMap((cells, index) =>
    cells.map((value, colIndex) => ({ rowIndex: firstRow + index, colIndex, value })),
  )
  sheet.pasteRegion(patches, Math.max(0, firstRow + table.length - sheet.totalRows))
}

/** The text of each label. */
export const labelsOf = ({ pages, copies }: SentBatch) =>
  pages.flatMap((text, index) => Array<string>(copies?.[index] ?? 1).fill(text))
