import { appConfig } from '@/config/appConfig'
import { printRules } from '@/config/printRules'
import type { BarcodeFormat, ColumnRef, ElementType, SheetColumn } from '../document/records'

/** Each makes elements of the kind that it is named after. */
export const CREATE_TOOLS = ['text', 'field', 'barcode', 'qrcode', 'rect', 'line'] as const
export type CreateTool = (typeof CREATE_TOOLS)[number]

/** As the toolbox shows them. */
export const TOOL_ORDER = ['select', 'hand', ...CREATE_TOOLS] as const
export type DesignerTool = (typeof TOOL_ORDER)[number]

export function isCreateTool(tool: unknown): tool is CreateTool {
  return CREATE_TOOLS.some((createTool) => createTool === tool)
}

/** In millimetres, for a click or a drop. */
export function defaultSizeFor(type: CreateTool): { width: number; height: number } {
  return { ...appConfig.designerDefaultElementSizeMm[type] }
}

/** The smallest side in millimetres; that of any kind for an empty text. */
export function minSizeFor(type: ElementType | ''): number {
  return type === 'qrcode' ? printRules.qrcode.minSizeMm : appConfig.designerMinElementSizeMm
}

/** In a template whose codes are QR Codes the barcode tool makes one. */
export function effectiveCreateType(type: CreateTool, barcodeFormat?: BarcodeFormat): CreateTool {
  return type === 'barcode' && barcodeFormat === 'QRCODE' ? 'qrcode' : type
}

/** A new QR Code holds what the sheet's barcodes hold. */
export function defaultQrcodeBinding(
  barcodeColumnKey: string | null,
  columns: readonly SheetColumn[],
): ColumnRef {
  const column = columns.find(({ key }) => key === barcodeColumnKey)
  return { columnKey: column?.key ?? '', columnName: column?.name ?? '' }
}
