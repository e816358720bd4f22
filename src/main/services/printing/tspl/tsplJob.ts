/*
 * Turns print units into one buffer of TSPL commands for a label printer. The setup comes first:
 * the size, the driver lines that survive filtering, then either the software's own settings or a
 * direction with a reference point. After it, each unit clears the image, places its bitmaps and
 * prints its copies. Raw bitmap bytes stand between the text commands, so the job has to stay a
 * Buffer and must not pass through a string.
 */
import type { TscAdvancedSettings } from '@/core/printing/tscAdvancedSettings'
import { roundMm } from '@/core/units'
import type { BitmapCell, PrintUnit } from '../units/printUnit'

export interface TsplOptions {
  widthMm: number
  heightMm: number
  rotate180: boolean
  /** Stands in place of the driver's settings. */
  advanced: TscAdvancedSettings | null
  driverSettings: readonly string[] | null
}

/** Printable ASCII of a length that printers take. */
const SAFE_LINE = /^[\x20-\x7e]{1,80}$/
/** The job writes these itself. */
const PAGE_COMMANDS = /^(SIZE|DIRECTION|CLS|PRINT|BITMAP)\b/i
/**
 * These are the settings that `advancedLines` writes. With advanced settings, a driver's `SPEED 4`
 * is dropped while `GAP 2 mm,0` stays, so no setting comes from two sources.
 */
const SOFTWARE_CONTROLLED = /^(DENSITY|SPEED|SHIFT|REFERENCE|SET TEAR|SET CUTTER)\b/i

export function buildTsplUnitsJob(units: readonly PrintUnit[], options: TsplOptions): Buffer {
  return Buffer.concat([line(...setupLines(options)), ...units.flatMap(unitCommands)])
}

function setupLines({ widthMm, heightMm, rotate180, advanced, driverSettings }: TsplOptions) {
  const driverLines = usableDriverLines(driverSettings ?? [], advanced !== null)
  const direction = `DIRECTION ${rotate180 ? 0 : 1},0`
  const size = `SIZE ${roundMm(widthMm)} mm,${roundMm(heightMm)} mm`
  if (advanced) return [size, ...driverLines, ...advancedLines(advanced, direction)]
  // A reference point from the driver is kept; 0,0 is written only when the driver lines have
  // none.
  const hasReference = driverLines.some((text) => /^REFERENCE\b/i.test(text))
  return [size, ...driverLines, direction, ...(hasReference ? [] : ['REFERENCE 0,0'])]
}

function usableDriverLines(lines: readonly string[], hasSoftwareSettings: boolean): string[] {
  return lines
    .map((text) => text.trim())
    .filter((text) => SAFE_LINE.test(text) && !PAGE_COMMANDS.test(text))
    .filter((text) => !hasSoftwareSettings || !SOFTWARE_CONTROLLED.test(text))
}

function advancedLines(settings: TscAdvancedSettings, direction: string): string[] {
  const cutter = { none: 'OFF', tear: 'OFF', cutter: '1', 'cutter-batch': 'BATCH' }
  return [
    `DENSITY ${settings.density}`,
    `SPEED ${settings.speed}`,
    direction,
    `SHIFT ${settings.shiftXDot},${settings.shiftYDot}`,
    `REFERENCE ${settings.referenceXDot},${settings.referenceYDot}`,
    `SET TEAR ${settings.mediaHandling === 'tear' ? 'ON' : 'OFF'}`,
    `SET CUTTER ${cutter[settings.mediaHandling]}`,
  ]
}

function unitCommands({ cells, copies }: PrintUnit): Buffer[] {
  if (!Number.isInteger(copies) || copies < 1) {
    throw new Error(`打印份数必须是正整数，收到：${copies}`)
  }
  if (cells.length === 0) throw new Error('一行里至少要有一张标签')
  return [line('CLS'), ...cells.flatMap(bitmapCommand), line(`PRINT 1,${copies}`)]
}

function bitmapCommand({ xDot, yDot, widthBytes, heightDots, data }: BitmapCell): Buffer[] {
  assertDot('位图横坐标', xDot)
  assertDot('位图纵坐标', yDot)
  // The bytes follow the last comma directly, because a line break there would be read as the
  // first dots. The printer takes widthBytes × heightDots bytes as data, so `data` must have
  // exactly that length. `line('')` then adds the bare line break that ends the command.
  return [Buffer.from(`BITMAP ${xDot},${yDot},${widthBytes},${heightDots},0,`), data, line('')]
}

function assertDot(name: string, value: number): void {
  if (Number.isInteger(value) && value >= 0) return
  throw new Error(`${name}必须是不小于 0 的整数点，收到：${value}`)
}

function line(...texts: string[]): Buffer {
  return Buffer.from(texts.map((text) => `${text}\r\n`).join(''))
}
