/*
 * Refuses page sizes that cannot be printed and converts microns to millimetres or inches; the
 * conversions check nothing themselves.
 */
import type { PageSizeMicrons } from '@/core/printing/pageSize'

/** One typographic point: the browser takes no smaller paper. */
const MIN_PAGE_SIZE_MICRONS = 353
const MICRONS_PER_MM = 1000
const MICRONS_PER_INCH = 25_400

export function assertPageSizeMicrons({ width, height }: PageSizeMicrons): void {
  const sides = [width, height]
  // Number.isInteger also refuses NaN and infinity, which the comparison with the minimum below
  // would let through.
  if (!sides.every((side) => Number.isInteger(side) && side > 0)) {
    throw new Error('纸张宽高必须是大于 0 的整数微米值（毫米 × 1000）')
  }
  if (sides.some((side) => side < MIN_PAGE_SIZE_MICRONS)) {
    throw new Error(`Chromium 要求自定义纸张宽高均不小于 ${MIN_PAGE_SIZE_MICRONS} 微米`)
  }
}

export function toMillimetres({ width, height }: PageSizeMicrons) {
  return { widthMm: width / MICRONS_PER_MM, heightMm: height / MICRONS_PER_MM }
}

/**
 * A page of 101,600 by 50,800 microns becomes 4 by 2 inches.
 */
export function toInches({ width, height }: PageSizeMicrons) {
  return { width: width / MICRONS_PER_INCH, height: height / MICRONS_PER_INCH }
}
