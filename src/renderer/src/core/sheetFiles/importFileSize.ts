/** Beyond it a workbook can take more memory than the computers of a warehouse have. */
export const IMPORT_FILE_MAX_MB = 30
const IMPORT_FILE_MAX_BYTES = IMPORT_FILE_MAX_MB * 1024 * 1024

export function importFileTooLarge(byteLength: number): boolean {
  return byteLength > IMPORT_FILE_MAX_BYTES
}

/** Tells the sheets among dragged files. */
export function isSheetFile(fileName: string): boolean {
  return /\.(xlsx|xls|csv)$/i.test(fileName)
}
