export const emptyState = {
  sheet: '还没有数据。把 Excel 文件拖到这里，或点击上方工具栏的「导入 Excel」',
  sheetNothingOpen:
    '还没有打开任务。点击上方的「选择任务」或「选择共享模板」，打开办公室下发的资料',
  sheetWithoutRows: '这份资料里没有数据。请联系办公室补上数据后重新下发',
  sheetFiltered: '当前筛选条件下没有数据。清除筛选就能看到全部的行',
  clearFilter: '清除筛选',
  canvas: '画布还是空白的，从左侧工具箱拖入文字、条码或图形开始设计',
}
