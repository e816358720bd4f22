/** Barcodes and QR codes. Measured millimetres come as text, since they keep their decimals. */
export const codeGroups = {
  barcodeGroup: {
    title: '条码',
    format: '条码类型',
    fit: '尺寸方式',
    fitStretch: '跟随元素框',
    fitStretchHint: '拖动元素框的边和角，条码的宽度、高度会跟着一起变。',
    fitModule: '固定模块宽度',
    fitModuleHint: '条码大小只由模块宽度和条码高度决定，元素框只管位置。需要精确点阵时用它。',
    effectiveModule: '条宽',
    metricsUnavailable: '预览行里这一格是空的，有内容后才能算出条宽。',
    moduleWidth: '模块宽度',
    barHeight: '条码高度',
    showText: '显示文字',
    textSize: '文字大小',
    quietZone: '静区',
    fontFamily: '文字字体',
    fontWeight: '文字粗细',
    fontWeightNormal: '常规',
    fontWeightBold: '加粗',
    tooNarrowHint: '元素框太窄，条码放不下：已按最细的条画出，会超出元素框。请把元素框拉宽。',
    tooShortHint: '元素框太矮，放不下条码下方的文字。请把元素框拉高，或关掉「显示文字」。',
    effectiveModuleText: (dots: string, mm: string) => `每个模块约 ${dots} 点（${mm} 毫米）`,
    barHeightText: (mm: string) => `条高 ${mm} 毫米`,
    shortBarHint: (heightMm: string, minMm: number) =>
      `条高只有 ${heightMm} 毫米，低于 ${minMm} 毫米时扫码枪不容易对准。`,
    defaultFontLabel: (family: string) => `${family}（等宽，默认）`,
  },

  barcode: {
    title: '条码',
    emptyPlaceholder: '条码内容为空',
    defaultValue: '1234567890',
    actualWidth: (widthMm: string) => `条码实际宽度 ${widthMm} mm`,
    overflowHint: (neededMm: string, boxMm: string) =>
      `条码实际需要 ${neededMm} mm，超出了元素框的 ${boxMm} mm。请加宽元素，或把模块宽度调小`,
    lowToleranceHint: (moduleDots: number, recommendedDots: number) =>
      `模块宽 ${moduleDots} 点，标签有污渍时可能扫不出，建议用 ${recommendedDots} 点`,
  },

  qrcode: {
    title: '二维码',
    moduleWidth: '模块宽度',
    moduleUnit: '点',
    ecLevel: '纠错等级',
    quietModules: '静区',
    quietUnit: '模块',
    actualSize: '实际尺寸',
    emptyPlaceholder: '二维码内容为空',
    ecLevelNames: {
      L: 'L 低 · 约 7%',
      M: 'M 中 · 约 15%',
      Q: 'Q 较高 · 约 25%',
      H: 'H 高 · 约 30%',
    },
    actualSizeText: (sizeMm: string, moduleCount: number) =>
      `实际 ${sizeMm} × ${sizeMm} 毫米 · ${moduleCount} 模块`,
    // The shown millimetres are those of 2 and 3 dots at 8 dots per millimetre.
    lowToleranceHint: (moduleDots: number, recommendedDots: number) =>
      moduleDots <= 2
        ? `模块只有 0.25 毫米，标签有污渍或走纸偏移就可能扫不出，强烈建议用 ${recommendedDots}`
        : `模块只有 0.375 毫米，标签有污渍时可能扫不出，建议用 ${recommendedDots}`,
    overflowHint: (neededMm: string, boxMm: string) =>
      `二维码实际需要 ${neededMm} 毫米见方，超出了元素框的 ${boxMm} 毫米。请放大元素，或把模块宽度调小`,
  },
}
