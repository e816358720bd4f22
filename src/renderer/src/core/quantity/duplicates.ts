interface DuplicateScan {
  /** From each repeated text to its rows, both in the order of the sheet. */
  groups: Map<string, number[]>
  markedRowIndexes: Set<number>
}

/** Texts are compared as they are: a QR Code keeps the blank at their end. */
export function detectDuplicates(
  rows: readonly { readonly cells: readonly string[] }[],
  barcodeColumnIndex: number | null,
): DuplicateScan {
  // Nearly all texts stand alone: a list for each would take most of the time.
  const rowsByText = new Map<string, number | number[]>()
  rows.forEach(({ cells }, rowIndex) => {
    const text = barcodeColumnIndex === null ? '' : (cells[barcodeColumnIndex] ?? '')
    if (text === '') return
    const sameText = rowsByText.get(text)
    if (sameText === undefined) rowsByText.set(text, rowIndex)
    else if (typeof sameText === 'number') rowsByText.set(text, [sameText, rowIndex])
    else sameText.push(rowIndex)
  })
  const groups = new Map<string, number[]>()
  for (const [text, found] of rowsByText) if (typeof found !== 'number') groups.set(text, found)
  return { groups, markedRowIndexes: new Set([...groups.values()].flat()) }
}
