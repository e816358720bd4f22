import { appConfig } from '@/config/appConfig'
import { scene } from '@/config/scene'
import type { BarcodeIssue } from '@/core/printJobs/precheck'
import type { PrintPiece } from '@/core/rendering/pagination'
import type { PieceIssueRecord } from '@/stores/print/previewState'

/** One line of the issue list. A barcode's line leads to its row, any other to its page. */
export type IssueEntry = {
  readonly key: string
  readonly pieceIndex: number
  readonly rowNumber: number
  readonly description: string
} & ({ readonly pageIndex: number } | { readonly rowId: string })

interface IssueSummary {
  readonly entries: readonly IssueEntry[]
  /** Labels, not lines. */
  readonly pieceCount: number
  readonly hiddenCount: number
}

const MAX_LINES = appConfig.previewIssueListMax

/**
 * Sums up problems while the background pass still adds to them. Each call of the answered function
 * looks only at the records that have come since the last, which a map hands out in that order.
 */
export function createIssueTally(
  records: ReadonlyMap<number, PieceIssueRecord>,
  barcodeIssues: readonly BarcodeIssue[],
  pieces: readonly PrintPiece[],
): (recordCount: number) => IssueSummary {
  const barcodes = tallyBarcodes(barcodeIssues, pieces)
  const unread = records.values()
  let readCount = 0
  let { pieceCount } = barcodes
  let lineCount = barcodeIssues.length
  let firstLines: readonly IssueEntry[] = []
  let entries = barcodes.lines

  function add(record: PieceIssueRecord): void {
    const lines = linesOf(record, barcodes.refused)
    lineCount += lines.length
    if (!barcodes.rowIds.has(record.rowId)) pieceCount += 1
    if (record.pieceIndex > (firstLines[MAX_LINES - 1]?.pieceIndex ?? Infinity)) return
    firstLines = [...firstLines, ...lines]
      .toSorted((a, b) => a.pieceIndex - b.pieceIndex)
      .slice(0, MAX_LINES)
    entries = [...firstLines, ...barcodes.lines].slice(0, MAX_LINES)
  }

  return (recordCount) => {
    for (; readCount < recordCount; readCount += 1) {
      const { value: record } = unread.next()
      if (record) add(record)
    }
    return { entries, pieceCount, hiddenCount: lineCount - entries.length }
  }
}

/** A barcode that was refused is drawn as empty; the check's own line says more. */
function linesOf(record: PieceIssueRecord, refused: ReadonlySet<string>): IssueEntry[] {
  const { pieceIndex, pageIndex, rowId, rowNumber, issues } = record
  return issues.flatMap(({ kind, elementId }, index) => {
    if (kind === 'barcode-empty' && refused.has(`${rowId}-${elementId}`)) return []
    return {
      key: `${pieceIndex}-${elementId}-${kind}-${index}`,
      pieceIndex,
      pageIndex,
      rowNumber,
      description: scene.preview.issueKindText[kind],
    }
  })
}

function tallyBarcodes(issues: readonly BarcodeIssue[], pieces: readonly PrintPiece[]) {
  const rowIds = new Set(issues.map(({ rowId }) => rowId))
  const lines = issues
    .slice(0, MAX_LINES)
    .map(({ rowId = '', rowNumber, elementId, reason }, index): IssueEntry => ({
      key: `barcode-${rowId}-${elementId}-${index}`,
      pieceIndex: Math.max(
        0,
        pieces.findIndex((piece) => piece.rowId === rowId),
      ),
      rowId,
      rowNumber,
      description: reason,
    }))
  return {
    rowIds,
    lines,
    refused: new Set(issues.map(({ rowId, elementId }) => `${rowId}-${elementId}`)),
    pieceCount: rowIds.size === 0 ? 0 : pieces.filter(({ rowId }) => rowIds.has(rowId)).length,
  }
}
