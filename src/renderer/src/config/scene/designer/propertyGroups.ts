/** The property panel's groups for position, data source, text and shapes. */
export const propertyGroups = {
  positionGroup: {
    title: '位置与尺寸',
    x: 'X',
    y: 'Y',
    width: '宽',
    height: '高',
    templateTitle: '当前模板',
    templateSize: (widthMm: number, heightMm: number) => `${widthMm} × ${heightMm} 毫米`,
    resizeTemplate: '修改尺寸',
    empty: '未选中任何元素',
  },

  sourceGroup: {
    title: '数据源',
    empty: '未选中任何元素',
    mixed: '选中了多个元素，请单独设置数据源',
    notApplicable: '形状元素没有内容，不需要设置数据源',
    mode: '来源类型',
    modeStatic: '固定文字',
    modeColumn: '绑定数据列',
    value: '内容',
    column: '数据列',
    unbound: '未绑定',
    prefix: '前缀',
    suffix: '后缀',
    emptyBehavior: '为空时',
    emptyBehaviors: { hide: '隐藏该元素', blank: '留空白', placeholder: '显示占位符' },
    columnOption: (columnKey: string, columnName: string) => `${columnKey} 列 · ${columnName}`,
    columnOptionLost: (columnKey: string, columnName: string) =>
      `${columnKey} 列 · ${columnName}（已丢失）`,
    byKeyHint: (columnName: string, columnKey: string) =>
      `表里没有「${columnName}」这一列，当前按列标 ${columnKey} 取值，请确认是否正确`,
    /** A deleted column has no key any more. */
    lostHint: (columnName: string, columnKey: string) =>
      `表里找不到「${columnName}」${columnKey && `，也没有 ${columnKey} 列`}。这个元素打印时会是空的`,
  },

  textGroup: {
    title: '文字',
    fontFamily: '字体',
    fontFamilyWarning:
      '这个字体没有打包进软件。把模板发给别的工厂时，如果对方电脑没装这个字体，会显示成别的字体。',
    fontSize: '字号',
    fontWeight: '字重',
    fontWeightNormal: '常规',
    fontWeightBold: '加粗',
    lineHeight: '行高',
    letterSpacing: '字间距',
    align: '水平对齐',
    verticalAlign: '垂直对齐',
    overflow: '溢出处理',
    overflowShrink: '自动缩小字号',
    overflowEllipsis: '截断加省略号',
    minFontSize: '最小字号',
    color: '颜色',
    colorNote: '只能打印黑色',
  },

  shapeGroup: {
    title: '形状',
    strokeWidth: '线宽',
    strokeStyle: '线型',
    strokeStyleSolid: '实线',
    strokeStyleDashed: '虚线',
    strokeStyleDotted: '点线',
    strokeColor: '线条颜色',
    fill: '填充',
    fillNone: '无填充',
    fillSolid: '纯黑填充',
    radius: '圆角',
  },
}
