/*
 * Accepts a page size whose width and height are both whole micron values of at least 1, so 50000
 * passes and 50000.5 does not.
 */
import type { PageSizeMicrons } from '@/core/printing/pageSize'
import { isPositiveInteger } from './cloudPayloads'

export function assertPageSizeMicrons(value: unknown): asserts value is PageSizeMicrons {
  if (typeof value !== 'object' || value === null) {
    throw new TypeError('参数 pageSizeMicrons 必须包含 width 和 height')
  }
  // The cast claims nothing about the members; both stay unknown until tested.
  const { width, height } = value as { width?: unknown; height?: unknown }
  if (!isPositiveInteger(width) || !isPositiveInteger(height)) {
    throw new TypeError('参数 pageSizeMicrons.width / height 必须是大于 0 的整数微米值')
  }
}
