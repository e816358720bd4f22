import { scene } from '@/config/scene'
import { renderLabel } from './labelRenderer'
import { renderRefusalOf } from './renderRefusal'
import type { LabelRenderInput, LabelRenderResult } from './types'

/** A row gives what no label can show. The message is for the user. */
export class UnprintableRowError extends Error {
  override readonly name = 'UnprintableRowError'
}

/** The label of one of many rows: what cannot be drawn is told with the number of its row. */
export function renderRow(input: LabelRenderInput, rowNumber: number): LabelRenderResult {
  try {
    return renderLabel(input)
  } catch (cause) {
    const reason = renderRefusalOf(cause)
    if (reason === null) throw cause
    throw new UnprintableRowError(scene.barcode.validation.issueAtRow(rowNumber, reason), { cause })
  }
}
