/** Why a file that opens cannot be printed, or not as it was drawn. */
export const printableTexts = {
  labelTooLarge: (widthMm: number, heightMm: number, mostMm: number) =>
    `标签尺寸是 ${widthMm} × ${heightMm} 毫米，宽和高都不能超过 ${mostMm} 毫米，这次没有打印。请点「改尺寸」改好后再打。`,
  /** `left` is what comes out whole. */
  textBeyondEdge: (text: string, left: string) =>
    left === ''
      ? `「${text}」超出标签边缘，打不完整`
      : `「${text}」超出标签边缘，完整打出的只有「${left}」`,
  linesLost: (first: string, count: number) =>
    count === 1
      ? `「${first}」这行字放不下，打不出来`
      : `「${first}」等 ${count} 行字放不下，打不出来`,
} as const
