export const variable = {
  title: '变量',
  mode: '变量类型',
  modeNames: {
    serial: '流水号',
    date: '日期',
    batch: '批次',
    concat: '组合文本',
    lookup: '对照表',
    price: '价格',
  },
  preview: '当前行结果',
  prefix: '前缀',
  suffix: '后缀',

  serialStart: '起始值',
  serialStep: '步长',
  serialPadLength: '补零位数',
  serialIncrement: '递增方式',
  incrementPiece: '每张递增',
  incrementRow: '每行递增',
  serialContinues: '接着上次的号码往下编',
  serialNext: '下次起始',

  dateFormat: '日期格式',
  dateOffset: '偏移天数',

  batchValue: '批次内容',

  concatParts: '组合内容',
  partText: '文字',
  partColumn: '数据列',
  addTextPart: '增加文字',
  addColumnPart: '增加数据列',

  lookupColumn: '原值列',
  lookupFallback: '未匹配时',
  lookupFallbackNames: {
    original: '显示原值',
    blank: '留空',
    mark: '显示原值并标记',
  },
  lookupTable: '对照表',
  lookupOriginal: '原值',
  lookupDisplay: '显示值',
  lookupPaste: '粘贴 Excel 两列',
  lookupPasteHint: '从 Excel 复制两列后粘贴，前导零会按文本保留。',
  lookupAdd: '增加一行',
  lookupDelete: '删除',

  priceColumn: '价格列',
  priceDecimals: '小数位数',
  priceThousands: '显示千位分隔符',

  toolbox: {
    launcher: '变量',
    launcherHint: '添加变量',
    serial: '流水号',
    date: '日期',
    concat: '组合文本',
  },
}
