/** What the user hears while a file is being read. */
export const importFlowTexts = {
  // The limit is passed in, so the text follows the constant that the size check uses.
  fileTooLarge: (fileName: string, limitMb: number) =>
    `「${fileName}」超过 ${limitMb} MB，太大了，没有导入。请用 Excel 打开它，只留下这次要打印的行和列，另存成一个新文件再导入；数据很多时也可以分几次导入。`,
  progressLabel: (fileName: string) => `正在读取「${fileName}」…`,
  progressDetail: '读完会弹出导入结果，期间可以继续查看表格',
  cancel: '取消导入',
  // Also shown when the project changed before the parsed rows could be merged, without any press
  // on cancel.
  cancelled: (fileName: string) => `已取消导入「${fileName}」，表格没有改动。`,
  pastedFileName: '粘贴的表格.csv',
  noCells:
    '表格还是空的，不能直接输入。请把 Excel 里的表格连同表头复制后粘贴到这里，或点击上方工具栏的「导入 Excel」。',
  busy: '上一个文件还在读取中，请等它读完或取消后再导入。',
  workerFallbackLog: '导入解析线程不可用，改在界面线程解析',
} as const

export const importDialogTexts = {
  sheet: '工作表',
  header: '第一行是表头',
  preview: '前 5 行预览',
  emptyPreview: '这张工作表没有可预览的数据。',
  // The count is of the columns shown, not of those left out.
  truncatedColumns: (count: number) => `显示前 ${count} 列。`,
} as const
