import { grid } from '@/config/designTokens'

/** Pixels, unless said otherwise. The panes draw with the same numbers. */
export const COLUMN_HEADER_HEIGHT = 20
export const ROW_HEIGHT = 20

/** Wide enough for a row number of five digits. */
const ROW_NUMBER_COLUMN_WIDTH = 46
const CHECKBOX_COLUMN_WIDTH = 32
/** The index pane left of the body. */
export const FROZEN_COLUMNS_WIDTH = ROW_NUMBER_COLUMN_WIDTH + CHECKBOX_COLUMN_WIDTH

export const DEFAULT_COLUMN_WIDTH = 65
export const MIN_COLUMN_WIDTH = 30
export const MAX_COLUMN_WIDTH = 600
/** A column that fits itself to a very long text would push all others out of sight. */
export const AUTOFIT_MAX_WIDTH = 400
/** The room left and right of a cell's text. */
export const CELL_PADDING = 5

const FILTER_BUTTON_MARGIN = 2
/** What the filter button takes from the text of a names-row cell. */
export const HEADER_FILTER_ALLOWANCE =
  grid.size.filterW + FILTER_BUTTON_MARGIN + grid.size.hairline + FILTER_BUTTON_MARGIN

/** Rows and columns drawn beyond each edge of the view, so that scrolling shows no gap. */
export const DEFAULT_ROW_BUFFER = 3
export const DEFAULT_COLUMN_BUFFER = 2

/** How near the pointer must be to a column's edge to grab it. */
export const DEFAULT_RESIZE_TOLERANCE = 4
