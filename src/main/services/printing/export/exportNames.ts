import { cutText } from '@/core/cutText'
import { asFileName } from '@/core/filePath'

const MAX_BASE_NAME_LENGTH = 80
const DEFAULT_BASE_NAME = '标签'
const MIN_NUMBER_DIGITS = 4

/** Makes a file name, without its ending, from whatever the page suggests. */
export function sanitizeBaseName(raw: unknown): string {
  const name = asFileName((typeof raw === 'string' ? raw : '').replace(/\.(pdf|png)$/i, ''))
    .trim()
    .replace(/^\.+/, '')
  return cutText(name, MAX_BASE_NAME_LENGTH) || DEFAULT_BASE_NAME
}

/** Local time, as in 20261221-153005. */
export function exportStamp(date: Date): string {
  const day = [date.getFullYear(), date.getMonth() + 1, date.getDate()]
  const time = [date.getHours(), date.getMinutes(), date.getSeconds()]
  return [day, time].map((parts) => parts.map(twoDigits).join('')).join('-')
}

/** The files of one export sort in the order of their labels. */
export function pngFileName(baseName: string, index: number, total: number): string {
  const digits = Math.max(MIN_NUMBER_DIGITS, String(total).length)
  return `${baseName}-${String(index + 1).padStart(digits, '0')}.png`
}

function twoDigits(value: number): string {
  return String(value).padStart(2, '0')
}
