import { readFile, stat } from 'node:fs/promises'
import { importFileTooLarge } from '@/core/sheetFiles/importFileSize'
import { writeAtomically } from './atomicWrite'
import { FileServiceError, mapFailure, type FailureLog } from './fileErrors'
import { hasExtension } from './paths'

const BASE64 = /^[A-Za-z0-9+/]+={0,2}$/
const ZIP_SIGNATURE = Buffer.from([0x50, 0x4b, 0x03, 0x04])

/** The size is asked first: a file of many gigabytes must not be loaded to be refused. */
export async function readBinary(log: FailureLog, path: string): Promise<Uint8Array> {
  const { size } = await mapFailure(log, 'FILE_IO_ERROR', () => stat(path))
  if (importFileTooLarge(size)) throw new FileServiceError('FILE_TOO_LARGE')
  return mapFailure(log, 'FILE_IO_ERROR', () => readFile(path))
}

export async function writeSpreadsheet(
  log: FailureLog,
  path: string,
  contentBase64: string,
): Promise<void> {
  if (!hasExtension(path, 'xlsx')) throw new FileServiceError('INVALID_ARGUMENT')
  await writeAtomically(log, path, decodeWorkbook(contentBase64))
}

/** Every workbook is a ZIP archive. The decoder itself skips what it does not understand. */
function decodeWorkbook(contentBase64: string): Buffer {
  const isBase64 = contentBase64.length % 4 === 0 && BASE64.test(contentBase64)
  const workbook = Buffer.from(isBase64 ? contentBase64 : '', 'base64')
  if (!workbook.subarray(0, ZIP_SIGNATURE.length).equals(ZIP_SIGNATURE)) {
    throw new FileServiceError('INVALID_ARGUMENT')
  }
  return workbook
}
