const DOTS_PER_MM = 8
const PRINTER_DPI = Math.round(DOTS_PER_MM * 25.4)

/**
 * The physical limits of label printing. Whatever has to change together when another class of
 * printer is targeted stands here and nowhere else. Module widths are whole printer dots.
 */
export const printRules = {
  dotPerMm: DOTS_PER_MM,
  printerDpi: PRINTER_DPI,
  supportedPrinterDpi: [PRINTER_DPI, 300],
  minFontSizePt: 6,
  minStrokeWidthMm: 0.2,
  minBarcodeHeightMm: 8,
  defaultQuietZoneMm: 2,
  minQuietZoneMm: 2,
  minModuleWidth: 1,
  maxModuleWidth: 6,
  defaultModuleWidth: 2,
  defaultSafeMarginMm: 2,
  maxLabelWidthMm: 104,
  /** A printer whose name holds one of these speaks TSPL. */
  recommendedPrinterKeywords: ['TSC', 'TTP'],
  printColor: '#000000',
  paperColor: '#FFFFFF',
  qrcode: {
    defaultModuleWidth: 4,
    minModuleWidth: 2,
    maxModuleWidth: 10,
    lowToleranceModuleWidth: 3,
    defaultEcLevel: 'M',
    defaultQuietModules: 4,
    minQuietModules: 2,
    maxQuietModules: 10,
    minSizeMm: 5,
  },
  /** The standards' minimums at 8 dots per mm, rounded up to whole dots. */
  symbology: {
    code128: { minModuleWidth: 2, minQuietModules: 0, minHeightMm: 8 },
    ean13: { minModuleWidth: 3, minQuietModules: 11, minHeightMm: 18.28 },
    upca: { minModuleWidth: 3, minQuietModules: 9, minHeightMm: 18.28 },
    code39: { minModuleWidth: 2, minQuietModules: 10, minHeightMm: 6.35 },
    itf14: { minModuleWidth: 4, minQuietModules: 10, minHeightMm: 32 },
    gs1128: { minModuleWidth: 4, minQuietModules: 10, minHeightMm: 31.75 },
    datamatrix: { minModuleWidth: 3, minQuietModules: 1, minHeightMm: 5 },
  },
  wideBarRatio: 3,
  itf14BearerModules: 2,
  eanGuardExtensionModules: 5,
} as const
