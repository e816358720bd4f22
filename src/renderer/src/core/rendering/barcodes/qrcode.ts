/*
 * Measures and draws QR codes in whole printer dots. Measuring needs only the module count and
 * renders no image; rendering encodes the content and packs the matrix into a PNG data URL. Both
 * validate the same settings and share `sizeOf`, so a measured size agrees with the drawn one.
 * Each path has a cache of its own.
 */
import { printRules } from '@/config/printRules'
import type { QrcodeEcLevel } from '@/core/document/records'
import { dotToMm } from '@/core/units'
import { SettingError } from '../settingError'
import { BarcodeCache, drawOnce } from './barcodeCache'
import { encodeOrExplainQrcode } from './barcodeContentError'
import { assertDrawable, matrixBands, toDataUrl } from './bitmap'
import { encodeSymbol, type ModuleMatrix } from './symbolEncoder'

interface QrcodeRenderOptions {
  readonly content: string
  /** In whole dots. */
  readonly moduleWidth: number
  readonly ecLevel: QrcodeEcLevel
  /** Whole modules on each side. */
  readonly quietModules: number
}

interface QrcodeMetrics {
  readonly moduleCount: number
  readonly sizeDot: number
  readonly sizeMm: number
}

interface QrcodeBitmap extends QrcodeMetrics {
  /** An opaque PNG, one pixel for each printer dot. */
  readonly dataUrl: string
}

const qrCache = new BarcodeCache<QrcodeBitmap>()
const moduleCounts = new BarcodeCache<number>()

/** The size alone; nothing for an empty content. */
export function measureQRCode(options: QrcodeRenderOptions): QrcodeMetrics | null {
  if (options.content === '') return null
  assertValidQRParams(options.moduleWidth, options.quietModules)
  return sizeOf(countModules(options), options)
}

/**
 * Encoding takes milliseconds, and a job measures every row. The size depends only on the alphabet of
 * each character, in which most rows of a sheet are alike.
 */
function countModules({ content, ecLevel }: QrcodeRenderOptions): number {
  // Reduces the content to a pattern of character kinds: `AB-12é` becomes `AAA00xx`. Other
  // characters count once per UTF-8 byte, since that is how much room they take. The `u` flag
  // keeps a surrogate pair together; its halves encoded singly would give six bytes instead of
  // four.
  const alphabets = content
    .replace(/[^0-9A-Z $%*+\-./:]/gu, (character) => 'x'.repeat(utf8Length(character)))
    .replace(/[A-Z $%*+\-./:]/g, 'A')
    .replace(/[0-9]/g, '0')
  // On a miss the real content is encoded, not the pattern, and only its column count is kept. The
  // level belongs to the key because stronger error correction can need a larger symbol.
  return drawOnce(moduleCounts, { alphabets, ecLevel }, () => getQRMatrix(content, ecLevel).cols)
}

function utf8Length(character: string): number {
  return new TextEncoder().encode(character).length
}

export function renderQRCode(options: QrcodeRenderOptions): QrcodeBitmap | null {
  if (options.content === '') return null
  // Settings are validated before the cache is asked, so bad ones throw without reaching the
  // encoder.
  assertValidQRParams(options.moduleWidth, options.quietModules)
  return drawOnce(qrCache, options, drawQRCode)
}

function drawQRCode(options: QrcodeRenderOptions): QrcodeBitmap {
  const { moduleWidth, quietModules } = options
  const matrix = getQRMatrix(options.content, options.ecLevel)
  const size = sizeOf(matrix.cols, options)
  assertDrawable(size.sizeDot, size.sizeDot)
  // `matrixBands` takes the margin in dots, hence the multiplication.
  const bands = matrixBands(matrix, moduleWidth, quietModules * moduleWidth)
  return { ...size, dataUrl: toDataUrl(size.sizeDot, bands) }
}

/**
 * Insists on a square, because `sizeOf` uses the one module count for both width and height.
 */
function getQRMatrix(content: string, ecLevel: QrcodeEcLevel): ModuleMatrix {
  const [row] = encodeOrExplainQrcode(() => encodeSymbol('qrcode', content, { eclevel: ecLevel }))
  if (!row?.matrix) throw new Error('二维码编码结果不是矩阵码，无法取点阵：qrcode')
  const { cols, rows, pixs } = row.matrix
  if (cols <= 0 || cols !== rows || pixs.length !== cols * rows) {
    throw new Error(`二维码点阵不是正方形或长度不符：${cols} × ${rows}，pixs ${pixs.length}`)
  }
  return row.matrix
}

function sizeOf(moduleCount: number, options: QrcodeRenderOptions): QrcodeMetrics {
  // The quiet zone counts on both sides: 21 modules with 4 quiet ones each side and 3-dot modules
  // make (21 + 8) × 3 = 87 dots.
  const sizeDot = (moduleCount + 2 * options.quietModules) * options.moduleWidth
  return { moduleCount, sizeDot, sizeMm: dotToMm(sizeDot) }
}

function assertValidQRParams(moduleWidth: number, quietModules: number): void {
  const { minModuleWidth, maxModuleWidth, minQuietModules } = printRules.qrcode
  // Comes before the range test, as NaN would slip through both comparisons there.
  if (!Number.isInteger(moduleWidth)) {
    throw new SettingError(
      `二维码模块宽度必须是整数个打印点，当前值 ${moduleWidth}。非整数会导致模块边界落在半个像素上，扫码枪无法稳定识别。`,
    )
  }
  if (moduleWidth < minModuleWidth || moduleWidth > maxModuleWidth) {
    throw new SettingError(
      `二维码模块宽度必须在 ${minModuleWidth}–${maxModuleWidth} 个打印点之间，当前值 ${moduleWidth}。`,
    )
  }
  if (!Number.isInteger(quietModules) || quietModules < minQuietModules) {
    throw new SettingError(
      `二维码静区必须是不小于 ${minQuietModules} 的整数模块数，当前值 ${quietModules}。静区不足时扫码枪找不到码区边界。`,
    )
  }
}
