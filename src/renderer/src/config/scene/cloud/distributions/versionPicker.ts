export const versionPicker = {
  template: '模板',
  templateVersion: '模板版本',
  dataset: '表格资料',
  datasetVersion: '资料版本',
  choose: '请选择',
  loading: '正在读取云端模板和资料…',
  empty: '云端还没有可用的模板或资料，请先让设计员发布。',
  versionOption: (versionNo: number, time: string, note: string | null) =>
    `第 ${versionNo} 版 · ${time}${note ? ` · ${note}` : ''}`,
  datasetMeta: (rows: number) => `${rows} 行`,
  qtyColumn: '数量列',
  barcodeColumn: '条码列',
  noColumn: '不使用',
  loadFailed: '读不到云端的模板和资料版本，请联网后重试。',
}
