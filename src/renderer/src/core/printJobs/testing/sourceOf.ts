/*
 * Builds a complete print source for tests from plain rows of text, with defaults that a test
 * overrides as it needs.
 */
import { orderProject } from '@/testing/orderProject'
import { newElement } from '../../templates/newElement'
import type { PrintSource } from '../printSource'

/** Rows of name, barcode and quantity. The template is a box: it is drawn without a browser. */
export function sourceOf(rows: readonly string[][], more: Partial<PrintSource> = {}): PrintSource {
  // Row numbers start at 2, so the first row given is row 2. Overrides replace whole top-level
  // fields: passing settings with a dpi alone would drop the output and the rest.
  const { sheet, label } = orderProject(rows)
  return {
    rows: sheet.rows,
    rowNumbers: rows.map((_, index) => index + 2),
    columns: sheet.columns,
    elements: [newElement('rect', { x: 1, y: 1 }, {}, [])],
    label,
    qtyColumnIndex: 2,
    multiplier: 1,
    deviceName: 'TSC',
    batchSize: 10,
    settings: { output: 'tspl', dpi: 203, rotate180: false, advanced: null },
    pageTitle: '',
    serial: {},
    precheckInput: {
      hasTemplate: true,
      templateElementCount: 1,
      availablePrinters: ['TSC'],
      selectedPrinterName: 'TSC',
      lostQtyColumnKey: null,
      issueCount: 0,
      labelWidth: label.width,
      printerMaxWidth: 104,
    },
    ...more,
  }
}
