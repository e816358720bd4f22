/** The page of one batch, in the dots that its labels are painted in. */
export interface RasterTarget {
  widthDots: number
  heightDots: number
  dotsPerMm: number
}

/** Where a label lies on a page that holds several. */
export interface PageSlot {
  xMm: number
  yMm: number
  widthMm: number
  heightMm: number
}

/** One painted page: a band of a frame that it shares with its neighbours. */
export interface RasterPage {
  /** Rows from top to bottom, 4 bytes a pixel: blue, green, red and one that nobody reads. */
  frame: Uint8Array
  frameWidth: number
  frameHeight: number
  /** The frame row where the page begins. */
  originY: number
  /** Empty for a page that is one label. */
  slots: readonly PageSlot[]
  copies: number
}

/**
 * One batch on its way to a printer. It is opened before anything is painted, so that a printer
 * that cannot be reached costs no painting. Failures throw a sentence for the user, with technical
 * words in full-width parentheses at its end.
 */
export interface PrintSink {
  /** The printer's own resolution where it is known. */
  readonly dpi: number
  /** Takes the pages in order, each when the one before it is done; keeps nothing of the frame. */
  add: (page: RasterPage, target: RasterTarget) => Promise<void>
  /** Hands the job over and answers its size in bytes. */
  finish: () => Promise<number>
  /** Never throws, and ends nothing after `finish`. Answers how many pages may be out already. */
  abort: () => Promise<number>
}
