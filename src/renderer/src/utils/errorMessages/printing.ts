const CHINESE_CHARACTER = /[\u4e00-\u9fff]/

export const printerNotSelected =
  '还没有选择打印机，无法确定要打到哪台机器上。请先到「工具 → 打印机与首选项」里选择一台，再开始打印。'

export const tooManyPieces = (total: number, limit: number) =>
  `这次合计 ${total} 张，超过一次最多处理的 ${limit} 张，所以没有开始。可能是「打印数量列」选错了列。请检查数量列，或分几次处理。`

export const printTestPageNoPrinter =
  '还没有选择打印机，所以测试页不知道要打到哪台机器上。请先到「工具 → 打印机与首选项」里选择一台，再回来打测试页。'

export function printTestPageFailed(printerName: string | null): string {
  const target = printerName === null ? '所选打印机' : `打印机「${printerName}」`
  return `测试页没有提交到${target}。打印机可能没开机、没装纸，或者驱动没有响应。请确认打印机已开机、纸装好、在 Windows 里状态正常，然后再试一次。`
}

export function printBatchSubmissionFailed(
  printerName: string | null = null,
  { isRestInSheet } = { isRestInSheet: false },
): string {
  const target = printerName === null ? '打印机' : `打印机「${printerName}」`
  // Printed from the record as well, those labels would be there twice.
  const reprint = isRestInSheet ? '' : '，再从「打印 → 打印记录」里补打缺的部分'
  return `有一批没有提交到${target}，后续批次已停止提交。${target}可能已离线、缺纸或驱动没有响应。已提交的部分不会自动撤回，请先核对实际出纸数量${reprint}。`
}

/** Technical messages of the system or a driver hold no Chinese and help no one who prints. */
export function printFailureMessage(
  reason: string | null,
  printerName: string | null,
  rest = { isRestInSheet: false },
): string {
  const message = printBatchSubmissionFailed(printerName, rest)
  // A batch that failed without a reason carries the message itself in its place.
  const isTold = reason === null || reason === printBatchSubmissionFailed(printerName)
  if (isTold || !CHINESE_CHARACTER.test(reason)) return message
  return `${message}系统给出的原因是：${reason}`
}

export const previewWindowOpenFailed =
  '打印预览窗口没有打开，所以这次没有进入预览。可能是上一个预览窗口还没有完全关闭，或者系统内存暂时不足。请等几秒钟再点一次「打印预览」；仍然打不开的话，请重启软件后再试。'
