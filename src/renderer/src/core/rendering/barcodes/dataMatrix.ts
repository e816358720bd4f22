/*
 * Encodes a DataMatrix, sizes it in whole printer dots and draws it with an optional line of text
 * below. The grid from `getDataMatrix` feeds one of two measurements, for a given module width or
 * for a box to fill. The resulting metrics then go to `drawDataMatrixBitmap`, so the layout is
 * settled before anything is drawn.
 */
import { printRules } from '@/config/printRules'
import { mmToDot } from '@/core/units'
import { encodeOrExplain } from './barcodeContentError'
import {
  boxDots,
  sizeOf,
  textBlockDotFor,
  type BarcodeMetrics,
  type StretchedBarcodeMetrics,
  type SymbolMetrics,
} from './barcodeMetrics'
import type { StretchedBarcodeOptions } from './barcodeOptions'
import { assertDrawable, matrixBands, toDataUrl } from './bitmap'
import { drawHumanText, type TextStyle } from './humanText'
import { encodeSymbol, type ModuleMatrix } from './symbolEncoder'
import { textBands } from './textBlock'

const QUIET_MODULES = printRules.symbology.datamatrix.minQuietModules

/**
 * Throws unless the first encoded row holds a matrix with exactly one entry for each module,
 * because sizes and drawing rely on `cols` and `rows` afterwards.
 */
export function getDataMatrix(content: string): ModuleMatrix {
  const [row] = encodeOrExplain('datamatrix', content, () => encodeSymbol('datamatrix', content))
  if (!row?.matrix) throw new Error('DataMatrix 编码结果不是矩阵码，无法取点阵：datamatrix')
  const { cols, rows, pixs } = row.matrix
  if (cols <= 0 || rows <= 0 || pixs.length !== cols * rows) {
    throw new Error(`DataMatrix 点阵长度不符：${cols} × ${rows}，pixs ${pixs.length}`)
  }
  return row.matrix
}

export function dataMatrixModuleMetrics(
  grid: ModuleMatrix,
  moduleDot: number,
  quietZoneMm: number,
  showText: boolean,
  textSizePt: number,
): BarcodeMetrics {
  // A quiet zone set too small is raised to the minimum for this module width, so wider modules
  // can widen it.
  const quietZoneDot = Math.max(mmToDot(quietZoneMm), QUIET_MODULES * moduleDot)
  return {
    ...symbolSize(grid, moduleDot, quietZoneDot, textBlockDotFor(showText, textSizePt)),
    netWidthDot: grid.cols * moduleDot,
  }
}

/** Modules stay square and whole: the symbol may be smaller than its box. */
export function measureStretchedDataMatrix(
  options: Required<StretchedBarcodeOptions>,
  grid: ModuleMatrix,
): StretchedBarcodeMetrics {
  const { widthDot, heightDot, userQuietDot, textBlockDot } = boxDots(options)
  const symbolHeightDot = heightDot - textBlockDot
  // The largest whole module that fits together with its minimum quiet zone, before the user's own
  // quiet zone is considered. It is 0 when the box is too small for one dot per module.
  const widestModule = Math.floor(
    Math.min(
      widthDot / (grid.cols + 2 * QUIET_MODULES),
      symbolHeightDot / (grid.rows + 2 * QUIET_MODULES),
    ),
  )
  // The quiet zone is guessed from the widest module, then the modules are fitted into what
  // remains. Take 20 × 20 modules, a box of 100 × 100 dots without text and a minimum of 1 quiet
  // module: the widest module is 4. A user quiet zone of 15 leaves 70 dots, so modules shrink to 3
  // and the symbol measures 90.
  const firstQuietDot = Math.max(userQuietDot, 1, widestModule)
  const byWidth = Math.floor((widthDot - 2 * firstQuietDot) / grid.cols)
  const byHeight = Math.floor((symbolHeightDot - 2 * firstQuietDot) / grid.rows)
  // Held at one dot at least, even if that does not fit; the symbol then exceeds the box and the
  // flags below report it.
  const moduleDot = Math.max(1, Math.min(byWidth, byHeight, widestModule))
  return {
    ...symbolSize(grid, moduleDot, Math.max(userQuietDot, moduleDot), textBlockDot),
    moduleDot,
    tooNarrow: byWidth < 1,
    tooShort: byHeight < 1,
  }
}

export function drawDataMatrixBitmap(
  grid: ModuleMatrix,
  content: string,
  metrics: SymbolMetrics & { readonly moduleDot: number },
  style: TextStyle,
): string {
  const { moduleDot } = metrics
  // The metrics type also admits fractions, as stretched linear barcodes have, but square modules
  // must end on dot boundaries.
  if (!Number.isInteger(moduleDot)) {
    throw new Error(`DataMatrix 模块宽必须是整数点，当前 ${moduleDot}`)
  }
  const { widthDot, quietZoneDot, textBlockDot } = metrics
  assertDrawable(widthDot, metrics.heightDot)
  const symbol = matrixBands(grid, moduleDot, quietZoneDot)
  if (textBlockDot === 0) return toDataUrl(widthDot, symbol)
  const block = { widthDot, heightDot: textBlockDot, guardBars: [], guardDot: 0 }
  const text = textBands(block, (context) => drawHumanText(context, content, widthDot, style))
  return toDataUrl(widthDot, [...symbol, ...text])
}

function symbolSize(
  grid: ModuleMatrix,
  moduleDot: number,
  quietZoneDot: number,
  textBlockDot: number,
): SymbolMetrics {
  // The quiet zones above and below count as bar height: 20 rows of 4 dots with 4 quiet dots make
  // 88. The text block is added beneath them.
  const barHeightDot = grid.rows * moduleDot + 2 * quietZoneDot
  return {
    moduleCount: grid.cols,
    quietZoneDot,
    barHeightDot,
    textBlockDot,
    bearerDot: 0,
    guardDot: 0,
    ...sizeOf(grid.cols * moduleDot + 2 * quietZoneDot, barHeightDot + textBlockDot),
  }
}
