import { appConfig } from '@/config/appConfig'
import { clamp } from '../clamp'
import { defaultSizeFor, minSizeFor, type CreateTool } from '../designerTools/tools'
import { roundMm } from '../units'
import { marqueeRect, type MmPoint, type MmRect, type MmSize } from './mmRect'

/** The box of a new element from where a drag began to where it ended, or from a click. */
export function resolveCreateRect(type: CreateTool, start: MmPoint, end: MmPoint, paper: MmSize) {
  const drag = marqueeRect(start, end)
  const minSize = appConfig.designerMinElementSizeMm
  if (Math.max(drag.width, drag.height) < minSize) {
    const { width, height } = defaultSizeFor(type)
    const { x, y } = type === 'line' ? start : drag
    // The user has chosen a place, not how far beyond the paper it should reach.
    const place = { x: clamp(x, 0, paper.width - width), y: clamp(y, 0, paper.height - height) }
    return rounded({ ...place, width, height })
  }
  if (type === 'line') return lineRect(start, drag)
  if (type === 'qrcode') {
    const side = Math.max(minSizeFor(type), Math.min(drag.width, drag.height))
    return rounded({ ...drag, width: side, height: side })
  }
  const width = Math.max(minSize, drag.width)
  const height = Math.max(minSize, drag.height)
  return rounded({ ...drag, width, height })
}

/** Lines are level or upright, whichever is nearer to the drag, and start on its first point. */
function lineRect(start: MmPoint, drag: MmRect): MmRect {
  const { height } = defaultSizeFor('line')
  return drag.width >= drag.height
    ? rounded({ ...drag, y: start.y, height })
    : rounded({ ...drag, x: start.x, width: height })
}

function rounded({ x, y, width, height }: MmRect): MmRect {
  return { x: roundMm(x), y: roundMm(y), width: roundMm(width), height: roundMm(height) }
}
