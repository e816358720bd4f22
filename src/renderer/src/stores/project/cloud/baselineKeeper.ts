import type { OpenedSharedTemplate as SharedPackage } from '@bridge/cloud/contentRecords'
import { parseDatasetSnapshot } from '@/core/cloudPackages/datasetSnapshot'
import {
  createSharedBaseline,
  sharedHasPendingWork,
  type SharedBaseline,
} from '@/core/cloudRules/sharedBaseline'
import { isSharedRevision, revisionKey, type SharedSource } from '@/core/document/cloudSource'
import { useSheetStore } from '@/stores/sheet/sheetStore'
import type { ProjectDocument } from '../projectDocument'
import { logFailure } from '../projectLog'

const READING_BASELINE = '读取共享模板原表格'

/**
 * Holds the open shared template's sheet as it was sent, and gets it again where it must. The main
 * process takes that for an opening: `redeclare` corrects it when another project came meanwhile.
 */
export function createBaselineKeeper(
  { cloudSource }: ProjectDocument,
  redeclare: (failedAction: string) => Promise<void>,
) {
  const sheet = useSheetStore()
  let baseline: SharedBaseline | null = null
  let flight: Promise<void> | null = null
  /** A revision whose sheet could not be had is not asked for again. */
  let unavailableKey: string | null = null

  function take({ manifest, datasetText }: SharedPackage): void {
    const { distributionId, revision, printConfig } = manifest
    try {
      const { sheet: sent } = parseDatasetSnapshot(datasetText)
      baseline = createSharedBaseline(distributionId, revision, printConfig.qtyColumnKey, sent)
    } catch (error) {
      logFailure(READING_BASELINE, error)
      baseline = null
    }
  }

  function current(): SharedBaseline | null {
    if (!baseline) return null
    const { distributionId, revision } = baseline
    return isSharedRevision(cloudSource.value, distributionId, revision) ? baseline : null
  }

  /** Whether the sheet holds work that another revision would throw away. */
  async function sharedHasPendingChanges(): Promise<boolean> {
    const source = cloudSource.value
    if (source?.kind !== 'shared') return false
    if (!current()) await (flight ??= fetchBaseline(source).finally(() => (flight = null)))
    return sharedHasPendingWork(current(), sheet)
  }

  async function fetchBaseline({ distributionId, revision }: SharedSource): Promise<void> {
    const key = revisionKey(distributionId, revision)
    if (key === unavailableKey) return
    // Filled piece by piece: all rows in one go would stop the page.
    const rows = new Map<string, readonly string[]>()
    try {
      while (!current()) {
        const answer = await api.cloud.distributions.readSentSheet(
          distributionId,
          revision,
          rows.size,
        )
        if (!isSharedRevision(cloudSource.value, distributionId, revision))
          return await redeclare(READING_BASELINE)
        if (!answer.ok) break
        const { qtyColumnKey, columns, isLast } = answer.value
        for (const { id, cells } of answer.value.rows) rows.set(id, cells)
        if (!isLast) continue
        const head = { columns, rows: [] }
        baseline = { ...createSharedBaseline(distributionId, revision, qtyColumnKey, head), rows }
        // The comparison gets a turn of its own.
        return await new Promise((resolve) => setTimeout(resolve))
      }
    } catch (error) {
      logFailure(READING_BASELINE, error)
    }
    if (!current()) unavailableKey = key
  }

  return { take, forget: () => void (baseline = null), sharedHasPendingChanges }
}
