import {
  linearModuleMetrics,
  measureWithPattern,
  type BarcodeMetrics,
  type StretchedBarcodeMetrics,
} from './barcodeMetrics'
import { BarcodeCache, drawOnce } from './barcodeCache'
import {
  assertValidOptions,
  resolveOptions,
  resolveStretchOptions,
  type BarcodeRenderOptions,
  type StretchedBarcodeOptions,
} from './barcodeOptions'
import {
  dataMatrixModuleMetrics,
  drawDataMatrixBitmap,
  getDataMatrix,
  measureStretchedDataMatrix,
} from './dataMatrix'
import { drawLinearBitmap } from './linearBitmap'
import { encodeLinear } from './linearEncoding'

interface BarcodeBitmap {
  /** An opaque PNG, one pixel for each printer dot. */
  readonly dataUrl: string
  readonly widthMm: number
  readonly heightMm: number
  readonly widthDot: number
  readonly heightDot: number
  readonly moduleCount: number
}

interface StretchedBarcodeBitmap extends StretchedBarcodeMetrics {
  readonly dataUrl: string
}

const bitmapCache = new BarcodeCache<BarcodeBitmap>()
const stretchedBitmapCache = new BarcodeCache<StretchedBarcodeBitmap>()

/** The size alone; nothing for an empty content. */
export function measureBarcode(options: BarcodeRenderOptions): BarcodeMetrics | null {
  return options.content === '' ? null : prepare(checked(options)).metrics
}

export function renderBarcode(options: BarcodeRenderOptions): BarcodeBitmap | null {
  if (options.content === '') return null
  return drawOnce(bitmapCache, checked(options), (resolved) => {
    const { metrics, draw } = prepare(resolved)
    const { widthMm, heightMm, widthDot, heightDot, moduleCount } = metrics
    return { dataUrl: draw(), widthMm, heightMm, widthDot, heightDot, moduleCount }
  })
}

/** Any box is measured: one that is too small is reported, not refused. */
export function measureStretchedBarcode(
  options: StretchedBarcodeOptions,
): StretchedBarcodeMetrics | null {
  return options.content === '' ? null : prepareStretched(resolveStretchOptions(options)).metrics
}

export function renderStretchedBarcode(
  options: StretchedBarcodeOptions,
): StretchedBarcodeBitmap | null {
  if (options.content === '') return null
  return drawOnce(stretchedBitmapCache, resolveStretchOptions(options), (resolved) => {
    const { metrics, draw } = prepareStretched(resolved)
    return { ...metrics, dataUrl: draw() }
  })
}

function checked(options: BarcodeRenderOptions): Required<BarcodeRenderOptions> {
  const resolved = resolveOptions(options)
  assertValidOptions(resolved)
  return resolved
}

function prepare(options: Required<BarcodeRenderOptions>) {
  const { content, symbology, moduleWidth, quietZoneMm, showText, textSizePt } = options
  if (symbology === 'datamatrix') {
    const grid = getDataMatrix(content)
    const metrics = dataMatrixModuleMetrics(grid, moduleWidth, quietZoneMm, showText, textSizePt)
    const sized = { ...metrics, moduleDot: moduleWidth }
    return { metrics, draw: () => drawDataMatrixBitmap(grid, content, sized, options) }
  }
  const encoding = encodeLinear(symbology, content)
  const metrics = linearModuleMetrics(encoding, symbology, options)
  const sized = { ...metrics, moduleDot: moduleWidth }
  return { metrics, draw: () => drawLinearBitmap(encoding, sized, options) }
}

function prepareStretched(options: Required<StretchedBarcodeOptions>) {
  const { content, symbology } = options
  if (symbology === 'datamatrix') {
    const grid = getDataMatrix(content)
    const metrics = measureStretchedDataMatrix(options, grid)
    return { metrics, draw: () => drawDataMatrixBitmap(grid, content, metrics, options) }
  }
  const encoding = encodeLinear(symbology, content)
  const metrics = measureWithPattern(encoding, symbology, options)
  return { metrics, draw: () => drawLinearBitmap(encoding, metrics, options) }
}
