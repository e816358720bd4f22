import type { ImportState } from './prepareImport'

/** Without any text, however many columns and rows it has. */
export function isBlankSheet({ columns, rows }: Pick<ImportState, 'columns' | 'rows'>): boolean {
  return !hasText(columns.map(({ name }) => name)) && !rows.some(({ cells }) => hasText(cells))
}

const hasText = (texts: readonly string[]) => texts.some((text) => text.trim() !== '')
