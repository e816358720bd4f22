interface PaperSize {
  readonly name: string
  readonly widthMm: number
  readonly heightMm: number
}

/** Mostly about jobs whose templates need different paper. */
export const previewTexts = {
  checkingBarcodes: '正在检查条码，请稍候…',
  paperChange: (templateNames: readonly string[], widthMm: number, heightMm: number) =>
    `已打完上一个模板。接下来打「${templateNames.join('、')}」，纸张是 ${widthMm} × ${heightMm} mm。换好纸后点「继续」。`,
  rowModeMixedPaper: (sizes: readonly PaperSize[]) =>
    `勾选的模板纸张不同（${sizeList(sizes)}），「依次」出纸要每打一行就换一次纸，这次没有打印。请在「多模板」里把出纸顺序改成「分组」：打完一个模板会停下来等你换纸；也可以把这几个模板分开打。`,
  mixedPaperNote: (sizes: readonly PaperSize[]) => `各模板按自己的尺寸出纸：${sizeList(sizes)}`,
  pickerMixedPaperRow:
    '勾选的模板纸张不同，「依次」出纸要每打一行换一次纸，打不了。请改成「分组」。',
  pickerMixedPaperTemplate: '勾选的模板纸张不同：打完一个模板会停下来，换好纸再点「继续」。',
} as const

/** For the log: the user is told of an unexpected error. */
export const printRenderTexts = {
  invalidBatch: '找不到要打印的批次，请重新打开打印预览后再试。',
  invalidPiece: '找不到批次内的标签，请重新打开打印预览后再试。',
  missingRow: '找不到这张标签对应的数据行，请重新打开打印预览后再试。',
} as const

function sizeList(sizes: readonly PaperSize[]): string {
  return sizes
    .map(({ name, widthMm, heightMm }) => `${name} ${widthMm} × ${heightMm} mm`)
    .join('、')
}
