/*
 * Asks PowerShell for the default mark and state of the Windows printers and answers them by name.
 * The command's JSON is parsed and sorted into a map. A failed start, a timeout or broken JSON
 * ends in a warning and an empty map, so callers need no error handling.
 */
import { execFile } from 'node:child_process'
import { promisify } from 'node:util'
import { isRecord } from '@/core/document/jsonRecord'
import { windowsTool } from '@shell/app/windowsTools'
import type { LogService } from '../../log/logService'

const WINDOWS_QUERY_TIMEOUT_MS = 5000
/**
 * Node decodes the output as UTF-8, so PowerShell must write it that way or Chinese printer names
 * would match nothing.
 */
const QUERY = [
  '[Console]::OutputEncoding = [System.Text.Encoding]::UTF8',
  '@(Get-CimInstance Win32_Printer | Select-Object Name,Default,PrinterStatus,WorkOffline) | ConvertTo-Json -Compress',
].join('; ')

/** The fields keep the names that Windows gives them. */
export interface WindowsPrinterMetadata {
  /**
   * Unchecked JSON values: describePrinter tests their types before use.
   */
  Default?: unknown
  PrinterStatus?: unknown
  WorkOffline?: unknown
}

/** By printer name; empty when Windows does not tell. */
export async function queryWindowsPrinterMetadata(
  log: Pick<LogService, 'warn'>,
): Promise<Map<string, WindowsPrinterMetadata>> {
  try {
    const words = ['-NoProfile', '-NonInteractive', '-Command', QUERY]
    const options = { timeout: WINDOWS_QUERY_TIMEOUT_MS, windowsHide: true }
    const { stdout } = await promisify(execFile)(windowsTool('powershell'), words, options)
    return statesByName(JSON.parse(stdout.trim()))
  } catch (error) {
    log.warn('查询 Windows 打印机默认与状态失败，这两项按未知显示', error)
    return new Map()
  }
}

/** A single printer comes without a list around it. */
function statesByName(answer: unknown): Map<string, WindowsPrinterMetadata> {
  const states = new Map<string, WindowsPrinterMetadata>()
  for (const state of Array.isArray(answer) ? answer : [answer]) {
    // Entries without a text name are skipped; of two with one name the later stays.
    if (isRecord(state) && typeof state.Name === 'string') states.set(state.Name, state)
  }
  return states
}
