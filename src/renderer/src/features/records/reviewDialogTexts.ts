/** For a row of a record that the sheet no longer has. */
export const reviewDialogTexts = {
  missingBarcode: (barcode: string) => `条码「${barcode}」对应的行已经找不到了。`,
  missingRow: (row: number) => `原表第 ${row} 行已经找不到了。`,
  missingBatchRow: (row: number) => `本批第 ${row} 条记录对应的行已经找不到了。`,
} as const
