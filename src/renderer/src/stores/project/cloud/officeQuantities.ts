/*
 * Puts the quantities of the order as it was sent back into the sheet and checks all rows for
 * printing. The sent order is read first, and nothing is touched if that fails or another project
 * has come meanwhile. Along with the quantities, a mark in the cloud extension is moved to the
 * latest print log, and it follows undo and redo.
 */
import { isRecord } from '@/core/document/jsonRecord'
import { taskSheet } from '@/core/cloudPackages/taskProject'
import { parseDatasetSnapshot } from '@/core/cloudPackages/datasetSnapshot'
import { sentOrder, type SentOrder } from '@/core/cloudRules/orderProgress'
import { useSheetStore } from '@/stores/sheet/sheetStore'
import type { ProjectContext } from '../projectContext'
import { sameProject } from '../projectLife'
import { logFailure } from '../projectLog'

/** For whoever wants all of an order once more, also what is out already. */
export function officeQuantities({ document, changes, cloud }: ProjectContext) {
  const sheet = useSheetStore()

  async function readSent(): Promise<SentOrder | null> {
    const source = document.cloudSource.value
    if (source?.kind === 'shared') return cloud.baseline.readSent(source)
    if (source?.kind !== 'task') return null
    const answer = await api.cloud.openTask(source.taskId, source.revision)
    if (!answer.ok) return null
    const { manifest, datasetText } = answer.value
    return sentOrder(taskSheet(parseDatasetSnapshot(datasetText), manifest), manifest.printConfig)
  }

  /** False when the order as it was sent cannot be had. */
  async function takeOfficeQuantities(): Promise<boolean> {
    const isSameProject = sameProject()
    const sent = await readSent().catch((error: unknown) => {
      logFailure('读取办公室的数量', error)
      return null
    })
    if (!sent || !isSameProject()) return false
    const colIndex = sheet.qtyColumnIndex ?? -1
    // Rows are matched by id, as their order may differ from the sent one. A row that the sent
    // order lacks gets no patch and keeps its quantity.
    const patches = sheet.rows.flatMap(({ id }, rowIndex) => {
      const value = sent.rows.get(id)?.[sent.qtyIndex]
      return value === undefined ? [] : { rowIndex, colIndex, value }
    })
    sheet.setAllChecked(true, [...sheet.rows.keys()])
    const countAnew = countingAnew()
    // Registered just around `applyAutoClear`, so that later steps of the user do not move the
    // mark.
    const stopFollowing = sheet.addStepFollower(() => countAnew)
    const hasOtherQuantities = sheet.applyAutoClear(patches)
    stopFollowing()
    // Where the quantities were the same already, the mark still has to move, so it is done
    // directly.
    if (!hasOtherQuantities) countAnew()
    return true
  }

  /** Once for the new quantities, then with each undo and redo of them. */
  function countingAnew(): () => void {
    // Holds the value that the next call puts in. With last log "b" and a mark "a", the first call
    // writes "b" and keeps "a", undo writes "a" and keeps "b", redo writes "b" again. An undefined
    // value leaves the field out.
    let otherSide: unknown = document.printLogs.value.at(-1)?.id
    return () => {
      const { cloud: link } = document.extensions.value
      if (!isRecord(link) || !isRecord(link.carried)) return
      const { anewAfter, ...carried } = link.carried
      const next = { ...carried, ...(otherSide !== undefined && { anewAfter: otherSide }) }
      otherSide = anewAfter
      document.extensions.value = {
        ...document.extensions.value,
        cloud: { ...link, carried: next },
      }
      // The extensions are not among the values that `createChanges` watches, so this change has
      // to be reported by hand.
      changes.markDirty()
    }
  }

  return { takeOfficeQuantities }
}
