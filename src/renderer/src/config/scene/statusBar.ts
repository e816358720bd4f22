export const statusBar = {
  totalPieces: '合计待打印',
  pieceUnit: '张',
  skippedAndAbnormal: (skipped: number, abnormal: number) =>
    `跳过 ${skipped} 行 · 异常 ${abnormal} 行`,
  paperUsage: (metersText: string) => `预计用纸 ${metersText} 米`,
  labelSize: (widthMm: number, heightMm: number) => `标签 ${widthMm} × ${heightMm} mm`,
}
