/*
 * Sends a finished command job past the driver, through the Windows spooler when there is access
 * to it and through CUPS when `access` is null.
 */
import type { WindowsAccess } from '../windows/windowsAccess'
import { sendRawWindows } from './sendRawWindows'
import { submitToCups } from './submitToCups'

const RAW_DOCUMENT_NAME = 'TSC 快速打印'

/** Settles when the spooler has the whole job. */
export async function sendRaw(
  access: WindowsAccess | null,
  deviceName: string,
  data: Buffer,
): Promise<void> {
  if (access) return sendRawWindows(access(), deviceName, RAW_DOCUMENT_NAME, data)
  return submitToCups({ printer: deviceName, title: RAW_DOCUMENT_NAME, options: ['raw'] }, data)
}
