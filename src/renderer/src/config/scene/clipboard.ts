export const clipboard = {
  lastRangeOnly: '多段选区只复制了最后一段',
  columnsIgnored: (columnCount: number) => `粘贴的内容有 ${columnCount} 列超出了表格范围，已忽略`,
  mergedLeftBlank: '有些合并的单元格只填了第一行。用「导入 Excel」读取这个表格文件，每一行都会填好',
  rowsReplaced: (rowCount: number) =>
    `表格里原来的 ${rowCount} 行已经换成粘贴的表格，按 Ctrl+Z 可以撤销`,
  rowsBelow: (rowCount: number, pieces: number) =>
    `下面原有的 ${rowCount} 行也会打印，共 ${pieces} 张`,
  pasting: '正在粘贴…',
  pasteProgress: (doneRows: number, totalRows: number) => `已处理 ${doneRows} / ${totalRows} 行`,
}
