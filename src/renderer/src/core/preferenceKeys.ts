import { LABEL_PRESETS_KEY } from '@/core/document/labelPresets'

/** The main process reads some of these itself when it prints, so their stored forms are fixed. */
export const PREFERENCE_KEYS = Object.freeze({
  printerName: 'preferences.printerName',
  printerDpi: 'preferences.printerDpi',
  requirePreview: 'preferences.requirePreview',
  keepPrintLogs: 'preferences.keepPrintLogs',
  autoClearQtyAfterPrint: 'preferences.autoClearQtyAfterPrint',
  printBatchSize: 'preferences.printBatchSize',
  printMethod: 'preferences.printMethod',
  tscRotate180: 'preferences.tscRotate180',
  tscAdvancedByPrinter: 'preferences.tscAdvancedByPrinter',
  autosaveIntervalMs: 'preferences.autosaveIntervalMs',
  importFirstRowIsHeader: 'preferences.importFirstRowIsHeader',
  importMatchColumnsByName: 'preferences.importMatchColumnsByName',
  importMode: 'preferences.importMode',
  guideLinesEnabled: 'preferences.guideLinesEnabled',
  labelPresets: LABEL_PRESETS_KEY,
})

export const SNAP_PREFERENCE_KEY = 'designer.snapEnabled'
