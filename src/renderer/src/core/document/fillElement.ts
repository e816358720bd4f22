/*
 * Completes one element of a template: default name and position, then its source, the styles that
 * its kind needs, and last the rounding and the squaring of QR codes. An element of a foreign kind
 * comes back as a shallow copy with nothing filled in. The steps work in place on the merged
 * record, so their order matters.
 */
import { isForeignKind } from './checkElement'
import { fillSource } from './fillSource'
import { isRecord, type JsonRecord } from './jsonRecord'
import { mergeDefaults, roundMeasurements } from './recordFill'
import {
  BARCODE_DEFAULTS,
  ELEMENT_NAMES,
  QRCODE_DEFAULTS,
  SHAPE_DEFAULTS,
  TEXT_DEFAULTS,
} from './records'
import { repairNotes } from './repairNotes'

const POSITION_DEFAULTS = {
  x: 0,
  y: 0,
  width: 10,
  height: 10,
  rotation: 0,
  zIndex: 0,
  locked: false,
  visible: true,
}

/** The style records with the kinds that cannot do without them, in the order of the file. */
const STYLES = [
  { key: 'text', kinds: ['text', 'field'], defaults: TEXT_DEFAULTS, lengths: [] },
  {
    key: 'barcode',
    kinds: ['barcode'],
    defaults: BARCODE_DEFAULTS,
    lengths: ['barHeight', 'quietZone'],
  },
  {
    key: 'shape',
    kinds: ['rect', 'line'],
    defaults: SHAPE_DEFAULTS,
    lengths: ['strokeWidth', 'radius'],
  },
  { key: 'qrcode', kinds: ['qrcode'], defaults: QRCODE_DEFAULTS, lengths: [] },
]

export function fillElement(element: JsonRecord, notes: string[]): JsonRecord {
  if (isForeignKind(element)) return { ...element }
  const filled = mergeDefaults(element, { name: defaultName(element.type), ...POSITION_DEFAULTS })
  filled.source = fillSource(filled.source)
  for (const { key, kinds, defaults, lengths } of STYLES) {
    // A style that is already there is completed even where the kind does not need it; a missing
    // one is added only for its kinds.
    if (filled[key] === undefined && !kinds.some((kind) => kind === filled.type)) continue
    const style = mergeDefaults(filled[key], defaults)
    if (isRecord(style)) roundMeasurements(style, lengths)
    filled[key] = style
  }
  // Rounding comes before squaring, so that sides which differ only beyond the stored precision do
  // not count as unequal.
  roundMeasurements(filled, ['x', 'y', 'width', 'height'])
  squareQrcode(filled, notes)
  return filled
}

function defaultName(type: unknown): string {
  const known = Object.entries(ELEMENT_NAMES).find(([kind]) => kind === type)
  return known ? known[1] : ''
}

/** Changes the element: pass a copy. */
function squareQrcode(element: JsonRecord, notes: string[]): void {
  const { type, name, width, height } = element
  if (type !== 'qrcode' || typeof width !== 'number' || typeof height !== 'number') return
  if (width === height) return
  // The shorter side wins: a box of 20 by 15 becomes 15 by 15 and stays within its old bounds.
  element.width = element.height = Math.min(width, height)
  notes.push(repairNotes.qrcodeSquared(typeof name === 'string' ? name : ''))
}
