import { useSheetStore } from '../sheet/sheetStore'

/** Leaves these rows ticked and no others, and has only ticked ones printed. */
export function printOnly(isMeant: (rowId: string, rowIndex: number) => boolean): void {
  const sheet = useSheetStore()
  const rowIndexes = sheet.rows.flatMap(({ id }, index) => (isMeant(id, index) ? index : []))
  if (sheet.checkOnly(rowIndexes)) {
    sheet.setPrintConfig({ ...sheet.printConfig, rangeMode: 'checked' })
  }
}
