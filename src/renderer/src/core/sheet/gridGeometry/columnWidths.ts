import { clamp } from '../../clamp'
import { finiteOr } from './finiteOr'
import {
  AUTOFIT_MAX_WIDTH,
  CELL_PADDING,
  DEFAULT_COLUMN_WIDTH,
  MAX_COLUMN_WIDTH,
  MIN_COLUMN_WIDTH,
} from './sizes'

export function clampColumnWidth(width: number): number {
  return clamp(finiteOr(width, DEFAULT_COLUMN_WIDTH), MIN_COLUMN_WIDTH, MAX_COLUMN_WIDTH)
}

/** The width of a new column that shows its whole name, within bounds. */
export function headerFitWidth(textWidth: number, filterAllowance: number): number {
  const contentWidth = headerContentWidth(textWidth, filterAllowance)
  return clamp(contentWidth, DEFAULT_COLUMN_WIDTH, AUTOFIT_MAX_WIDTH)
}

export function headerContentWidth(textWidth: number, filterAllowance: number): number {
  const textPixels = Math.ceil(Math.max(0, finiteOr(textWidth, 0)))
  return textPixels + 2 * CELL_PADDING + Math.max(0, finiteOr(filterAllowance, 0))
}
