export const bindingCheck = {
  banner: (fieldCount: number) =>
    `模板里有 ${fieldCount} 个字段没能按列名找到对应的列。点击查看详情`,
  byKeySource: (columnKey: string) => `已按列标 ${columnKey} 取值`,
  lostSource: '列已丢失',
  showSource: '去绑定',
  /** For a column whose header alone does not name it. */
  lostColumn: (columnKey: string, columnName: string) =>
    columnName ? `${columnKey} 列 · ${columnName}` : `${columnKey} 列`,
  close: '关闭字段绑定提示',
}
