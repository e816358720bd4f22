/** Sorting the sheet by a column, and choosing the rows that the grid shows. */
export * from './columnSort'
export * from './decimals'
export type { RowCells } from './rowCells'
export * from './rowFilter'
export * from './uniqueValues'
