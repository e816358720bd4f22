export interface DuplicateScan {
  /** From each repeated text to its rows, both in the order of the sheet. */
  groups: Map<string, number[]>
  markedRowIndexes: Set<number>
}

/** Texts are compared as they are: a scanner tells a trailing blank apart. */
export function detectDuplicates(
  rows: readonly { readonly cells: readonly string[] }[],
  barcodeColumnIndex: number | null,
): DuplicateScan {
  const rowsByText = new Map<string, number[]>()
  rows.forEach(({ cells }, rowIndex) => {
    const text = barcodeColumnIndex === null ? '' : (cells[barcodeColumnIndex] ?? '')
    if (text === '') return
    const sameText = rowsByText.get(text)
    if (sameText) sameText.push(rowIndex)
    else rowsByText.set(text, [rowIndex])
  })
  const groups = new Map([...rowsByText].filter(([, rowIndexes]) => rowIndexes.length > 1))
  return { groups, markedRowIndexes: new Set([...groups.values()].flat()) }
}
