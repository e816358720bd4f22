export const importExcel = {
  toolbarButton: '导入 Excel',

  dialogLabel: '导入设置',
  fileLabel: '文件',
  modeAppend: '追加',
  modeAppendHint: '保留现在的数据，新数据加在后面',
  modeOverwrite: '覆盖',
  modeOverwriteHint: '清空现在的全部数据，完全用新文件替换',
  startImport: '开始导入',
  overwriteConfirm: (rowCount: number) => `覆盖会清空现在的 ${rowCount} 行数据。`,
  confirmOverwrite: '清空并导入',

  dropHint: '松开鼠标导入这个文件',
  dropInvalid: '只支持 xlsx 和 xls 文件',

  reportTitle: '导入完成',
  reportFile: '文件',
  reportSheet: '工作表',
  reportSuccess: (rowCount: number) => `成功导入 ${rowCount} 行`,
  reportColumns: (totalColumns: number, matchedColumns: number, addedColumns: number) =>
    `识别到 ${totalColumns} 列，其中 ${matchedColumns} 列与现有列名匹配，${addedColumns} 列为新增`,
  reportNoticeTitle: '需要注意',
  reportNoIssues: '没有发现异常',
  olderRows: (rowCount: number, pieces: number) =>
    `表格里原有的 ${rowCount} 行也会打印，共 ${pieces} 张。`,
  leftOut: (rowCount: number, firstRow: number, lastRow: number) =>
    `打印范围是第 ${firstRow} 行到第 ${lastRow} 行，这次导入的行里有 ${rowCount} 行不会打印。`,
  hiddenRows: (rowCount: number) => `有 ${rowCount} 行在 Excel 里是隐藏的，也已导入，会一起打印。`,
  reportDuplicate: (valueCount: number, rowCount: number) =>
    `发现 ${valueCount} 个重复的值，共涉及 ${rowCount} 行，已在表格中标黄`,
  reportQtyColumnLost: '新表格里没有打印数量列，现在每行打 1 张。需要时请重新选择「打印数量列」',
  reportLacking: (columnNames: readonly string[]) =>
    `新表格里没有标签要打的列：${columnNames.map((name) => `「${name}」`).join('')}`,
  reportUnreadable: (rowCount: number, firstRow: number) =>
    `有 ${rowCount} 行的数量无法识别，这些行不会打印，第一处在第 ${firstRow} 行`,
  reportWithoutQuantity: (rowCount: number, firstRow: number) =>
    `有 ${rowCount} 行没有填写打印数量，这些行不会打印，第一处在第 ${firstRow} 行`,
  reportShowMarked: '查看标黄的行',
  reportDismiss: '知道了',
}
