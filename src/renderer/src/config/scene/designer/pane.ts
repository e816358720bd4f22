/** The design pane's frame, toolbox, canvas and status texts. */
export const pane = {
  toolbar: '工具条',
  canvas: '画布',
  toolbox: '工具箱',
  bindingCheck: '检查字段绑定',
  properties: '属性',
  dataSource: '数据源',
  layers: '图层',
  layersEmpty: '还没有元素。用左侧工具箱添加。',
  mixedSelection: '选中了多个类型的元素',
  multiValue: '多个值',
  defaultTemplateName: '空白模板',
  defaultTextValue: '文本',
  stepDown: (label: string) => `${label}减少`,

  // New elements are named after their kind, and a changed kind finds those names again by it.
  elementNames: {
    text: '文本',
    field: '字段',
    barcode: '条码',
    rect: '矩形',
    line: '直线',
    qrcode: '二维码',
    image: '图片',
  },

  tools: {
    select: '选择',
    hand: '手型',
    text: '文本',
    field: '字段',
    barcode: '条码',
    qrcode: '二维码',
    rect: '矩形',
    line: '直线',
  },
  toolTip: (name: string, shortcut: string) => `${name}（${shortcut}）`,

  fieldPlaceholder: (columnName: string) => `〔${columnName}〕`,
  unboundField: '未绑定',
  textEditor: {
    label: '编辑文字',
    boundHint: '这是绑定字段，内容来自表格，请在数据源里修改绑定的列',
  },

  resizeTextHint: '字号不随缩放变化，请在属性面板中调整',
  position: (xMm: number, yMm: number) => `X: ${xMm}mm  Y: ${yMm}mm`,
  selectedCount: (count: number) => `已选 ${count} 个元素`,
}
