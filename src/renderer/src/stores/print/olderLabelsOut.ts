import type { PlannedStart } from '@bridge/records'
import { scene } from '@/config/scene'
import { olderLabels } from '@/core/printLogs/olderLabels'
import { startedAgain } from '@/core/printLogs/startedAgain'
import { useDueReprints } from '../printLog/dueReprints'
import { usePrintLogStore } from '../printLog/printLogStore'
import { useReprintStore } from '../printLog/reprintStore'
import { useProjectStore } from '../project/projectStore'
import { areQuantitiesCleared } from './labelsOutAlready'
import type { StartConcern } from './startConcerns'
import { startOf } from './startOf'

const texts = scene.reprint.outAlready

/**
 * A whole order that is printed once more after its labels have changed: nobody else knows whether
 * they are for the same garments. He is asked where something depends on the answer: what the office
 * reads of its order, or the reminder of changed products.
 */
export function olderLabelsOut({ source, purpose }: PlannedStart): StartConcern | null {
  if (purpose === 'reprint' || areQuantitiesCleared()) return null
  const { cloudSource, templates } = useProjectStore()
  const { recorded, recordToRepeat } = usePrintLogStore()
  const remindedIds = new Set(useDueReprints().rows.map(({ id }) => id))
  const isCounted =
    cloudSource?.kind === 'task' || source.rows.some(({ id }) => remindedIds.has(id))
  if (!isCounted) return null
  const { rows, templateIds } = startOf(source)
  const again = startedAgain(rows, templateIds, recorded, () => false)
  if (!again?.isChanged || again.stoppedIds.size > 0) return null

  const { columns, qtyColumnIndex } = source
  const qtyColumnKey = columns[qtyColumnIndex ?? -1]?.key ?? null
  const printed = templates.filter(({ id }) => templateIds.includes(id))
  const older = olderLabels(recorded, { columns, rows: source.rows, qtyColumnKey }, printed)
  const record = recordToRepeat(older)
  const rowIds = new Set(older.map(({ rowId }) => rowId))
  const rowNumbers = source.rowNumbers.filter((_, index) =>
    rowIds.has(source.rows[index]?.id ?? ''),
  )
  const pieces = older.reduce((sum, each) => sum + each.pieces, 0)
  const replace = () => (useReprintStore().subject = record)
  return {
    id: 'older-labels-out',
    text: texts.changed(rowNumbers, pieces),
    actions: record ? [{ text: texts.replace, run: replace }] : [],
  }
}
