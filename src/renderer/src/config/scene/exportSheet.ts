export const exportSheet = {
  toolbarButton: '导出 Excel',
  defaultFileName: (projectName: string) => `${projectName}.xlsx`,
  projectReplaced: '工程已经更换，表格没有导出。需要时请重新导出一次。',
  savedNotice: (fileName: string, rowCount: number) => `已导出 ${rowCount} 行到「${fileName}」`,
  savedWithFilterNotice: (fileName: string, rowCount: number) =>
    `已导出整张表的 ${rowCount} 行到「${fileName}」（当前筛选不影响导出内容）`,
}
