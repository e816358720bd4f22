import { appConfig } from '@/config/appConfig'
import { sheetTooWideError } from '@/utils/errorMessages'
import { indexToColumnKey } from '../document/columnKeys'

interface FilledRange {
  readonly firstColumn: number
  readonly lastColumn: number
  /** Without blank rows. */
  readonly rowCount: number
  /** The cells that the file holds. */
  readonly cellCount: number
}

/** Every row is filled up to the widest, so one stray value far right can cost gigabytes. */
export function assertPaddingBounded(range: FilledRange): void {
  const { firstColumn, lastColumn, rowCount, cellCount } = range
  const columnCount = lastColumn - firstColumn + 1
  const padding = rowCount * columnCount - cellCount
  if (padding > appConfig.maxPaddedCells || columnCount > appConfig.maxFileColumns) {
    throw sheetTooWideError(indexToColumnKey(lastColumn))
  }
}
