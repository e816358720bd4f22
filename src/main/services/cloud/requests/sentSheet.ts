import { parseDatasetSnapshot } from '@/core/cloudPackages/datasetSnapshot'
import { revisionKey } from '@/core/document/cloudSource'
import type { CloudApi } from '@bridge/cloud/cloudApi'
import { ok, type CloudResult } from '@bridge/cloud/cloudResult'
import type { SentSheetPiece } from '@bridge/cloud/contentRecords'

/** A page unpacks so many in a few milliseconds. */
const CELLS_PER_PIECE = 20_000

type SentSheet = Omit<SentSheetPiece, 'isLast'>

export type ReadSentSheet = ReturnType<typeof createSentSheetReader>

/**
 * Hands a shared template's sheet to the page in pieces. An opening's answer holds all rows twice,
 * and would stop the page in the middle of somebody's typing.
 */
export function createSentSheetReader(
  backend: Pick<CloudApi, 'distributions' | 'onIdentityChanged'>,
) {
  /** From the first piece to the last, and for the identity that asked. */
  let held: { key: string; sheet: SentSheet } | null = null
  backend.onIdentityChanged(() => (held = null))

  async function load(distributionId: string, revision: number): Promise<CloudResult<SentSheet>> {
    const opened = await backend.distributions.openShared(distributionId, revision)
    if (!opened.ok) return opened
    const { manifest, datasetText } = opened.value
    const { columns, rows } = parseDatasetSnapshot(datasetText).sheet
    return ok({ qtyColumnKey: manifest.printConfig.qtyColumnKey, columns, rows })
  }

  return async function readSentSheet(
    distributionId: string,
    revision: number,
    firstRow: number,
  ): Promise<CloudResult<SentSheetPiece>> {
    const key = revisionKey(distributionId, revision)
    const answer =
      firstRow > 0 && held?.key === key ? ok(held.sheet) : await load(distributionId, revision)
    if (!answer.ok) return answer
    const sheet = answer.value
    const endRow = firstRow + Math.ceil(CELLS_PER_PIECE / Math.max(1, sheet.columns.length))
    const isLast = endRow >= sheet.rows.length
    held = isLast ? null : { key, sheet }
    return ok({ ...sheet, rows: sheet.rows.slice(firstRow, endRow), isLast })
  }
}
