import { brand } from '@brands/registry'
import { columnsRead } from '@/core/document/columnBinding'
import type { LabelElement, SheetColumn } from '@/core/document/records'
import { isKnownElement } from '@/core/elements/isKnownElement'
import { renderLabel } from '@/core/rendering/labelRenderer'
import { mmToCssPx } from '@/core/units'
import type { LibraryEntry } from './libraryEntries'

const THUMBNAIL_SIDE_PX = 168
const SAMPLE_COLUMN_WIDTH_PX = 80
const LETTERS = 'ABCDEFGHIJKLMNOPQRSTUVWXYZ'

/** The label's markup, in which every bound element shows the name of its column. */
export function renderLibraryThumbnail({ elements, label }: LibraryEntry): string | null {
  try {
    const { columns, cells } = sampleColumns(elements)
    return renderLabel({ elements, row: { id: 'library-sample', cells }, columns, label }).html
  } catch {
    // The card says so, and the template can be inserted all the same.
    return null
  }
}

/** Fitted into a square, and never enlarged. */
export function thumbnailSize({ label }: LibraryEntry) {
  const [width, height] = [mmToCssPx(label.width, 1), mmToCssPx(label.height, 1)]
  const hasSize = width > 0 && height > 0
  const zoom = hasSize ? Math.min(THUMBNAIL_SIDE_PX / Math.max(width, height), 1) : 1
  return { zoom, widthPx: width * zoom, heightPx: height * zoom }
}

/** A sheet of one row, with a column for each that the elements read. */
export function sampleColumns(elements: readonly LabelElement[]) {
  const names = new Map<string, string>()
  const read = elements.filter(isKnownElement).flatMap(({ source }) => columnsRead(source))
  for (const { columnKey, columnName } of read) {
    const identity = brand.features.bindsByColumnLetter ? columnKey : columnName
    if (identity.trim() !== '' && !names.has(identity)) names.set(identity, columnName)
  }
  const columns = [...names].map(([identity, name], index): SheetColumn => {
    const key = brand.features.bindsByColumnLetter ? identity : sampleKey(index)
    return { key, name, width: SAMPLE_COLUMN_WIDTH_PX, isBlank: false }
  })
  return { columns, cells: [...names.values()] }
}

function sampleKey(index: number): string {
  return LETTERS.charAt(index % LETTERS.length) + (index < LETTERS.length ? '' : index)
}
