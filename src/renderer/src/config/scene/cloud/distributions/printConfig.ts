export const printConfig = {
  qtyColumn: '数量列',
  barcodeColumn: '条码列',
  range: '打印范围',
  none: '未设置',
  rangeModes: {
    checked: '勾选的行',
    all: '全部行',
    rows: (start: number, end: number) => `第 ${start} ~ ${end} 行`,
  },
  line: (qty: string, barcode: string, range: string) =>
    `数量列 ${qty} · 条码列 ${barcode} · ${range}`,
}
