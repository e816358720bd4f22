import { labelNoun } from './brandWording'

/** The preview window. */
export const preview = {
  windowTitle: (pieces: number, pages: number) =>
    `打印预览 — ${pieces} 张${labelNoun} / ${pages} 页`,
  changed: '数据已更改，点此刷新预览',
  noPages: '没有可预览的内容',
  preparing: (done: number, total: number) => `正在准备第 ${done} / 共 ${total} 张`,
  cancelPreparing: '取消',
  preparationCancelled:
    '已取消准备，本次不会提交打印。修改数据后点击「数据已更改」重新生成，或关闭后重新打开预览。',
  startingPrint: '正在检查并提交打印，请稍候…',

  toolbar: {
    label: '预览工具条',
    zoom: '缩放',
    zoomOut: '缩小',
    zoomIn: '放大',
    fitWidth: '适应宽度',
    actualSize: '实际大小',
    actualSizeHint: '实际尺寸请以打印测试页为准',
    percent: (percent: number) => `${percent}%`,
  },

  pieceUnit: '张',
  issueList: '问题清单',
  printer: '打印机',
  printerPlaceholder: '未选择打印机',
  changePrinter: '更换',
  changePrinterHint: '工具 → 打印机与首选项',
  labelSize: '标签尺寸',
  pageLayout: '每页排布',
  barcodeType: '条码类型',
  renderPrecision: '渲染精度',
  returnToEdit: '返回修改',
  sourceRows: (count: number) => `来自 ${count} 行数据`,
  reprintNote: '这是补打，不是表格里的整批。要打整批，请在主窗口点「打印预览」。',
  skippedRows: (count: number) => `跳过 ${count} 行（数量为 0 或空）`,
  abnormalRows: (count: number) => `异常 ${count} 行（数量不是数字）`,
  labelSizeValue: (widthMm: number, heightMm: number) => `${widthMm} × ${heightMm} mm`,
  startPrint: (count: number) => `开始打印（共 ${count} 张）`,

  infoPanel: {
    selectPrinter: '去选择',
    issueTitle: (pieceCount: number) => `有 ${pieceCount} 张存在问题`,
    issueEntry: (piece: number, row: number, description: string) =>
      `第 ${piece} 张 · 来自第 ${row} 行 · ${description}`,
    issueOverflow: (count: number) => `还有 ${count} 条未显示`,
    pageLayoutValue: (columns: number, rows: number) => `${columns} × ${rows}`,
    renderPrecisionValue: (dpi: number, dotsPerMm: number) => `${dpi}dpi · ${dotsPerMm} 点/毫米`,
    actionSummary: (printer: string, size: string) => `${printer} · ${size}`,
  },

  issueKindText: {
    'binding-fallback': '字段按列标兜底取值，请确认是否正确',
    'binding-lost': '绑定的列已丢失，这个位置会是空的',
    'text-truncated': '文字太长已被截断',
    'barcode-overflow': '条码宽度超出元素框',
    'barcode-empty': '条码内容为空',
    'qrcode-overflow': '二维码尺寸超出元素框',
    'beyond-edge': '超出标签边缘，打不完整',
    'qrcode-empty': '二维码内容为空',
    'color-forced': '元素颜色被改为纯黑',
    'stroke-too-thin': '线条太细，已按最小可打印线宽输出',
  },

  pageBar: '翻页条',
  pageNav: {
    prev: '上一页',
    next: '下一页',
    inputLabel: '页码',
    total: (pages: number) => `/ 共 ${pages} 页`,
  },
  pageCaption: (page: number, pages: number) => `第 ${page} 页 / 共 ${pages} 页`,

  printTestPage: {
    action: '打印测试页',
    hint: '打印测试页用来确认尺寸和条码是否正常。打出来后用卡尺量一下边框，并用扫码枪扫一下条码，都正常再打整批。',
    done: '测试页已提交一张，请等打印机出纸，然后用卡尺量边框、用扫码枪扫条码。',
  },

  printProgress: {
    label: '打印进度',
    titlePrinting: '正在打印',
    titlePaused: '已暂停',
    titleCompleted: '打印完成',
    titleStopped: '已停止',
    titleFailed: '打印失败',
    pause: '暂停',
    resume: '继续',
    stop: '停止',
    close: '关闭',
    findings: (labels: number, row: number, element: string, problem: string) =>
      `其中 ${labels} 张存在问题，第一张来自第 ${row} 行：「${element}」${problem}。请先核对这些标签再使用。`,
    unrecorded:
      '这次打印还没有记入任何记录：软件的数据文件夹写不进去。请马上保存工程，否则断电后这些标签会被当成没有打印。',
    unreadableQuantities: (rowCount: number, firstRow: number) =>
      `有 ${rowCount} 行的数量无法识别，没有打印，第一处在第 ${firstRow} 行。请把数量改成数字后再打印这些行。`,
    reprintHint: '可以在「打印 → 打印记录」里找到这次记录，补打没打完的部分。',
    progress: (submitted: number, total: number, batch: number, totalBatches: number) =>
      `已提交 ${submitted} / ${total} 张（第 ${batch} 批 / 共 ${totalBatches} 批）`,
    pausedProgress: (submitted: number, remaining: number) =>
      `已暂停。已提交 ${submitted} 张，剩余 ${remaining} 张未提交。`,
    completedSummary: (submitted: number) => `共提交 ${submitted} 张`,
    stopping: '正在确认实际提交的张数，请稍候…',
    stoppedSummary: (planned: number, submitted: number) =>
      `计划 ${planned} 张，实际提交 ${submitted} 张`,
    pauseGuidance:
      '已经送到打印机的部分，本软件无法收回。如果要立刻停止出纸，请按打印机上的暂停键，或在 Windows 任务栏的打印机图标里取消打印作业。',
  },
}
