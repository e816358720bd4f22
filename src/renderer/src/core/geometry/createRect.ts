import { appConfig } from '@/config/appConfig'
import { defaultSizeFor, minSizeFor, type CreateTool } from '../designerTools/tools'
import { roundMm } from '../units'
import { marqueeRect, type MmPoint, type MmRect } from './mmRect'

/** The box of a new element from where a drag began to where it ended, or from a click. */
export function resolveCreateRect(type: CreateTool, start: MmPoint, end: MmPoint): MmRect {
  if (type === 'line') return lineRect(start, end)
  const drag = marqueeRect(start, end)
  const minSize = appConfig.designerMinElementSizeMm
  if (drag.width < minSize && drag.height < minSize) {
    return rounded({ ...drag, ...defaultSizeFor(type) })
  }
  if (type === 'qrcode') {
    const side = Math.max(minSizeFor(type), Math.min(drag.width, drag.height))
    return rounded({ ...drag, width: side, height: side })
  }
  const width = Math.max(minSize, drag.width)
  const height = Math.max(minSize, drag.height)
  return rounded({ ...drag, width, height })
}

/** Lines are level or upright, whichever is nearer to the drag, and start on its first point. */
function lineRect(start: MmPoint, end: MmPoint): MmRect {
  const line = defaultSizeFor('line')
  const drag = marqueeRect(start, end)
  if (Math.max(drag.width, drag.height) < minSizeFor('line')) return rounded({ ...start, ...line })
  return drag.width >= drag.height
    ? rounded({ x: drag.x, y: start.y, width: drag.width, height: line.height })
    : rounded({ x: start.x, y: drag.y, width: line.height, height: drag.height })
}

function rounded({ x, y, width, height }: MmRect): MmRect {
  return { x: roundMm(x), y: roundMm(y), width: roundMm(width), height: roundMm(height) }
}
