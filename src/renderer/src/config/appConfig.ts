import { designer, shell } from './designTokens'

const PRINT_BATCH_SIZE = 50
const AUTOSAVE_MINUTES = 3
const MINUTE_MS = 60 * 1000

/** The program's own limits, defaults and delays. Physical limits of printing are `printRules`. */
export const appConfig = {
  barcodeCacheLimit: 500,
  barcodeEncodingCacheLimit: 20000,

  printBatchSize: PRINT_BATCH_SIZE,
  printLogLimit: 100,
  /** In all records: a file with more takes long to save, and can outgrow what a text may hold. */
  loggedRowLimit: 200_000,
  diagnosticsLogLimit: 50,
  printBatchSizeRange: { min: 10, max: 500 },
  /** A wrong quantity column (article numbers) would otherwise expand until the page dies. */
  maxJobPieces: 1_000_000,

  labelSize: {
    minMm: 1,
    maxHeightMm: 500,
    stepMm: 0.1,
    defaultWidthMm: 45,
    defaultHeightMm: 100,
  },
  labelLayout: {
    cols: { min: 1, max: 10 },
    rows: { min: 1, max: 20 },
    gap: { minMm: 0, maxMm: 50, stepMm: 0.1, defaultMm: 2 },
    margin: { minMm: 0, maxMm: 50, stepMm: 0.1 },
    safeMargin: { minMm: 0, maxMm: 10, stepMm: 0.1 },
  },

  preferenceDefaults: {
    requirePreview: false,
    printMethod: 'auto',
    tscRotate180: false,
    keepPrintLogs: true,
    autoClearQtyAfterPrint: false,
    printBatchSize: PRINT_BATCH_SIZE,
    autosaveMinutes: AUTOSAVE_MINUTES,
    importFirstRowIsHeader: true,
    importMatchColumnsByName: true,
    importMode: 'append',
    snapEnabled: true,
    guideLinesEnabled: true,
  },

  autosaveIntervalMs: AUTOSAVE_MINUTES * MINUTE_MS,
  autosaveMinIntervalMs: MINUTE_MS,
  autosaveMaxIntervalMs: 30 * MINUTE_MS,
  updateCheckDelayMs: 8000,
  recentFileLimit: 10,
  undoStackDepth: 50,

  designerChangeMergeMs: 500,
  designerNudgeStepMm: 0.1,
  designerNudgeShiftStepMm: 1,
  designerNudgeAltStepMm: 0.01,

  undoBatchSize: 1000,
  /** Empty cells that may be added to a file's rows to make them equally long. */
  maxPaddedCells: 20_000_000,
  /** Far more than any work needs; a small file can name so many that they fill all memory. */
  maxFileColumns: 100_000,
  maxFileRows: 5_000_000,
  /** A project is written as one text, which can hold half a billion. */
  maxSheetCharacters: 200_000_000,
  maxFileElements: 50_000,
  /** Each is drawn anew with every change: of more barcodes the page would stand still. */
  maxTemplateElements: 3000,
  cellTextMaxLength: 500,
  pasteProgressRowThreshold: 10000,
  pasteBatchRows: 500,
  noticeDurationMs: 6000,
  projectIdleWaitMs: 15000,
  filterUniqueValueLimit: 1000,
  searchDebounceMs: 150,
  previewSyncDelayMs: 200,
  importWarningRowLimit: 50000,

  snapThresholdMm: 0.5,
  designerZoomMin: 0.25,
  designerZoomMax: 4,
  designerZoomTiers: [0.25, 0.5, 0.75, 1, 1.5, 2, 3, 4],
  designerWheelZoomFactor: 1.1,
  designerMinElementSizeMm: 1,
  designerPasteOffsetMm: 2,
  designerDefaultElementSizeMm: {
    text: { width: 30, height: 8 },
    field: { width: 30, height: 8 },
    barcode: { width: 35, height: 16 },
    qrcode: { width: designer.qrcode.sizeMm, height: designer.qrcode.sizeMm },
    rect: { width: 20, height: 20 },
    line: { width: 30, height: designer.shape.strokeWidthMm },
  },
  designerDragStartThresholdPx: 4,
  designerRulerScales: {
    coarse: { belowZoom: 0.5, minorMm: 10, majorMm: 50 },
    fine: { aboveZoom: 2, minorMm: 1, majorMm: 5 },
    normal: { minorMm: 5, majorMm: 10 },
  },
  designerTextLimits: {
    fontSize: { min: 4, max: 200, step: 1 },
    lineHeight: { min: 0.8, max: 3, step: 0.05 },
    letterSpacing: { min: -5, max: 20, step: 0.5 },
    minFontSize: { max: 200, step: 1 },
  },
  designerShapeLimits: {
    strokeWidth: { max: 10, step: 0.1 },
    radius: { min: 0, max: 20, step: 0.1 },
  },
  designerBarcodeLimits: {
    moduleWidth: { step: 1 },
    barHeight: { max: 100, step: 0.5 },
    textSize: { min: 4, max: 20, step: 1 },
    quietZone: { max: 20, step: 0.5 },
  },
  designerQrcodeLimits: { moduleWidth: { step: 1 }, quietModules: { step: 1 } },
  designerSystemFontCandidates: ['Microsoft YaHei', 'SimSun', 'SimHei'],

  previewZoomMin: 0.25,
  previewZoomMax: 4,
  previewZoomDefault: 1,
  previewZoomStepPercent: 5,
  previewWheelZoomFactor: 1.1,
  previewInitialPage: 1,
  previewRenderNeighborPages: 1,
  previewReleaseDistancePages: 3,
  previewProgressPieceThreshold: 100,
  previewDeferredCheckFallbackMs: 300,
  previewIssueListMax: 50,

  upperPane: {
    control: { defaultHeight: 210, minHeight: 180 },
    design: { defaultHeight: 410, minHeight: 400, defaultWindowRatio: 0.6 },
  },
  sheetPaneMinHeight: 200,
  sheetDataRowOffset: 2,
  miniPreviewWidthPx: shell.size.miniPreviewW,
  miniPreviewRefreshMs: 80,
  multiplier: 1,
} as const
