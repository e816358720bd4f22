export const recipients = {
  loading: '正在读取打印点和打印员…',
  noPoints: '你的数据范围内还没有打印点，请让管理员新建打印点或调整你的数据范围。',
  scopeNote: '这里只列出你数据范围内的打印点和打印员。',
  internal: '自家仓库',
  external: '合作工厂',
  wholePoint: '整个打印点',
  printersOf: '只给其中的打印员（可不选）',
  noPrinters: '这个打印点还没有启用中的打印员。',
  limitsIntro:
    '这里设的是上限。对方实际能做什么，还要看他本人的权限和所在打印点的开关；这里勾上，不会让没有这项权限的人获得它。',
  allowQtyEdit: '允许改数量',
  allowCellEdit: '允许改表格其他内容',
  allowExport: '允许导出',
  pointClosedQty: '该打印点已关闭「允许改数量」',
  pointClosedExport: '该打印点已关闭「允许导出」',
  limitsLocked:
    '当前账号没有「调整接收方操作权限」，只能使用默认限制：允许改数量，不许改表格其他内容，不许导出。',
  limitsSummary: (allowQtyEdit: boolean, allowCellEdit: boolean, allowExport: boolean) =>
    [
      allowQtyEdit ? '可改数量' : '不可改数量',
      allowCellEdit ? '可改表格' : '不可改表格',
      allowExport ? '可导出' : '不可导出',
    ].join(' · '),
  editTitle: '调整接收范围',
  editIntro:
    '移出的打印点或打印员同步后就不能再使用；他们过去的打印记录会保留。新加入的会收到当前最新版本。',
  limitsEditTitle: '接收方限制',
  save: '保存',
  saving: '正在保存…',
  saved: '已保存，接收方同步后生效。',
  cancel: '取消',
  nothingChanged: '没有改动。',
}
