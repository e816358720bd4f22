/** Gives every imported row exactly one text for each column and tells whether any was changed. */
export function sanitizeImportedRows(
  incoming: readonly (readonly unknown[])[],
  columnCount: number,
): { rows: string[][]; corrected: boolean } {
  const rows = incoming.map((row) =>
    Array.from({ length: columnCount }, (_, index) => String(row[index] ?? '')),
  )
  const corrected = rows.some((cells, rowIndex) => {
    const given = incoming[rowIndex] ?? []
    return given.length !== columnCount || cells.some((cell, i) => cell !== given[i])
  })
  return { rows, corrected }
}
