/**
 * Holds both sides of a page in microns: 50 mm is 50000.
 */
export interface PageSizeMicrons {
  width: number
  height: number
}
