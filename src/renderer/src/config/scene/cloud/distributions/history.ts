export const history = {
  empty: '还没有版本记录。',
  columns: {
    revision: '版本',
    template: '模板',
    dataset: '表格资料',
    rows: '行数',
    note: '版本说明',
    publisher: '发布人',
    time: '发布时间',
  },
  current: '当前',
  noNote: '—',
}
