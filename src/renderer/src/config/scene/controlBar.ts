import { templateUndoTexts } from '../templateUndoTexts'

interface BlankRows {
  readonly rowIds: readonly string[]
  readonly firstRow: number
  readonly pieces: number
  readonly totals: number
  readonly columnNames: readonly string[]
}

/** More would hide the rest of the sentence. */
const COLUMNS_NAMED = 3

function blankColumns(names: readonly string[]): string {
  const named = names.slice(0, COLUMNS_NAMED).map((name) => `「${name}」`)
  if (names.length === 1) return `${named}是空的`
  const others = names.length > COLUMNS_NAMED ? `等 ${names.length} 列` : ''
  return `${named.join('')}${others}都是空的`
}

/** The control bar of the print-control mode, with its mini preview and the direct print strip. */
export const controlBar = {
  label: '打印控制栏',
  template: '当前模板',
  resizeTemplate: '改尺寸',
  printerTemplateHint: '办公室下发的模板：可以切换要打的模板、勾选多个一起打，版式不能修改。',
  qtyColumn: '打印数量列',
  qtyColumnNone: '不指定（每行打 1 张）',
  barcodeColumn: '条码数据列',
  noColumn: '不指定',
  codesOfOtherColumn: (columnNames: readonly string[]) =>
    `标签上的码仍取${columnNames.map((name) => `「${name}」`).join('')}列，要换请到「模板设计」。`,
  barcodeType: '条码类型',
  barcodeTypeOptions: { CODE128: '一维码 Code128', QRCODE: '二维码' },
  /** For a template, whose linear codes may be of several types. */
  barcodeKinds: { CODE128: '一维码', QRCODE: '二维码' },
  barcodeTypeHint: '跟着当前模板走，每个模板可以不同',
  range: '打印范围',
  rangeChecked: '勾选的行',
  rangeAll: '全部行',
  rangeInterval: '行号区间',
  rangeStart: '起始行',
  rangeEnd: '结束行',
  startPrint: '开始打印',
  filterAllRowsWarning: '当前有筛选，被筛选隐藏的行也会打印。',
  /** Behind another sentence, and in the preview, where the filter may be gone by now. */
  hiddenRowsToo: '被筛选隐藏的行也会打印。',
  emptyRows: ({ rowIds, firstRow, pieces, totals, columnNames }: BlankRows) => {
    const blank = totals < rowIds.length ? [`的${blankColumns(columnNames)}`] : []
    const total = totals > 0 ? ['像是合计行'] : []
    const reasons = [...blank, ...total].join('，或')
    return rowIds.length === 1
      ? `第 ${firstRow} 行${reasons}，却要打 ${pieces} 张，请先核对。`
      : `有 ${rowIds.length} 行${reasons}，却要打 ${pieces} 张，请先核对，第一处在第 ${firstRow} 行。`
  },
  warningConfirmTitle: '开始打印前请确认',
  warningConfirmContinue: '继续打印',
  hint: '数量为 0 或留空的行会被跳过。未指定数量列时，每行打印 1 张。',
  columnOption: (columnKey: string, columnName: string) => `${columnKey} 列 · ${columnName}`,
  barcodeTypeConverted: (
    count: number,
    typeName: string,
    undoHint: string = templateUndoTexts.byKeys,
  ) => `已把当前模板里的 ${count} 个码换成${typeName}${undoHint}`,

  directPrint: {
    label: '打印状态',
    pause: '暂停',
    resume: '继续',
    stop: '停止',
    dismiss: '知道了',
    printing: (sent: number, total: number) => `正在打印：已发送 ${sent} / ${total} 张`,
    pausing: '已暂停：正在确认实际发送的张数，请稍候…',
    paused: (sent: number, remaining: number) =>
      `已暂停：已发送 ${sent} 张，还有 ${remaining} 张没发送`,
    completed: (sent: number) => `已发送 ${sent} 张到打印机`,
    stopping: '已停止：正在确认实际发送的张数，请稍候…',
    stopped: (planned: number, sent: number) => `已停止：计划 ${planned} 张，实际发送 ${sent} 张。`,
    bookedLater: (sent: number) =>
      `打印结束时工程已经更换，这次发送的 ${sent} 张会在下次打开原工程时记入。`,
    doubtful: (pieces: number) => `上次打印的最后 ${pieces} 张可能已经打出，请先核对实物。`,
    foundInJournal: (sent: number) =>
      `这个工程有 ${sent} 张标签已经打印，当时没能记入，现在已补记到打印日志，请保存工程。`,
  },

  previewEmpty: '导入 Excel 后，这里会显示选中行的样子',
  previewNothingOpen: '打开任务或共享模板后，这里会显示选中行的样子',
  previewBlankReceived: '办公室下发的模板还是空白的',
  previewPlaceholder: '表格为空，正在按字段占位符预览版式',
  previewBlankTemplate: '模板还是空白的，切到「模板设计」加一个元素',
  previewIssueIcon: '存在问题',
  previewCodePlaceholder: '000000000000',
  previewCaption: (row: number) => `第 ${row} 行实时预览`,
  previewIssueHint: (count: number) => `这一行有 ${count} 处问题，打印预览里可以看详情`,
}
