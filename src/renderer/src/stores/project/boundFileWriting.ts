/*
 * Brings a file bound to the product data up to date, whether it is the open project or another
 * one. The main process plans the new content, the plan is checked against what the page knows,
 * the file is written, and an open project then takes over the same changes in memory. "Deferred"
 * means that the moment was wrong, "failed" that a call or a step went wrong. The check
 * `mayReplace` is repeated after slow steps, because the user can go on typing during them.
 */
import {
  joinPieces,
  type BoundFileChanges,
  type PlacedRow,
} from '@/core/productData/boundFileChanges'
import { nextTurn, runInSlices } from '@/core/slices'
import { useProductUpdates } from '@/stores/productData/productUpdates'
import { useSheetStore } from '@/stores/sheet/sheetStore'
import { usePaneStore } from '@/stores/ui/paneStore'
import type { productLinking } from './productLinking'
import type { ProjectContext } from './projectContext'
import type { Blocked, ProductFileSyncOutcome } from './projectContract'
import { logFailure } from './projectLog'

const DEFERRED = { kind: 'deferred' } as const
const FAILED = { kind: 'failed' } as const

/** Rewrites a file that follows the online product data, with nobody watching. */
export function boundFileWriting(
  { lifecycle, document, changes, guards, disk }: ProjectContext,
  { productLink, setProductLink }: ReturnType<typeof productLinking>,
) {
  const panes = usePaneStore()
  const sheet = useSheetStore()

  async function rewrite(
    path: string,
    supplier: string | null,
    mayReplace: () => boolean,
  ): Promise<ProductFileSyncOutcome> {
    const isOpen = path === document.filePath.value
    const planned = await api.dataSource.planBoundFile(path, supplier, isOpen)
    if (!planned.ok) return FAILED
    if (planned.data.kind !== 'write') return planned.data
    if (isOpen && planned.data.sha256 !== disk.baseline.value) {
      // Another program has changed the file: the project follows that first.
      disk.isCheckPending.value = true
      return DEFERRED
    }
    // The changes are fetched before the file is written. An error here lands in the catch of
    // `syncBoundProductFile` while the disk is still as it was.
    const update = isOpen ? await takePlannedChanges() : null
    if (!mayReplace()) return DEFERRED

    const written = await api.dataSource.writeBoundFile(path, isOpen)
    if (!written.ok) return FAILED
    if (written.data === null) return DEFERRED
    // `update` is set only for the open project, so another file skips this check and counts as
    // done once written.
    if (update && !mayReplace()) {
      // The user has typed meanwhile. His next save must not meet a file that he does not know.
      await api.dataSource.writeBoundFile(path, false)
      return DEFERRED
    }
    if (update) await follow(update, written.data)
    return planned.data
  }

  /** The open project becomes what its file is now. */
  async function follow(update: BoundFileChanges, sha256: string): Promise<void> {
    // Compared before `takeRows`, since afterwards the sheet would hold the new barcodes itself
    // and no difference would be found.
    const isScanDue = update.rows.some(hasNewBarcode)
    // Where rows come, filters decide again which of the others are shown.
    const goBack = panes.grid?.notePlace()
    // The watchers and sheet changes would mark the project dirty, although its file already holds
    // exactly this content.
    changes.ignoring(() => {
      sheet.takeRows(update.rows)
      document.meta.value = update.meta
      const { productAutoSync } = update
      document.extensions.value = { ...document.extensions.value, productAutoSync }
      setProductLink(update.link)
    })
    if (update.rows.length > 0) useProductUpdates().count++
    // The digest of the written file becomes the baseline, which the next sync compares with
    // `planned.data.sha256`; with the old one it would take its own write for another program's.
    disk.reset(sha256)
    changes.startOver(false)
    goBack?.()
    if (!isScanDue) return
    await nextTurn()
    sheet.scanDuplicates()
  }

  function hasNewBarcode({ rowIndex, row }: PlacedRow): boolean {
    const { barcodeColumnKey } = sheet.printConfig
    const position = sheet.columns.findIndex(({ key }) => key === barcodeColumnKey)
    // Without a barcode column `position` is -1, both sides are undefined and no scan is due. A
    // row beyond the end of the sheet counts as new as soon as it has a barcode cell.
    return row.cells[position] !== sheet.rows[rowIndex]?.cells[position]
  }

  /** All there is to do before the project follows, so that this takes but a moment. */
  async function takePlannedChanges(): Promise<BoundFileChanges> {
    const pieces: BoundFileChanges[] = []
    for (;;) {
      // The number of pieces received so far is the index of the next one: 0, 1, 2, until an empty
      // answer ends the loop.
      const answer = await api.dataSource.plannedChanges(pieces.length)
      if (!answer.ok) throw new Error(answer.error.code)
      if (!answer.data) return runInSlices(joinPieces(pieces, productLink.value?.baseline))
      pieces.push(answer.data)
    }
  }

  return {
    async syncBoundProductFile(
      path: string,
      supplier: string | null,
      activeBlocked: Blocked,
    ): Promise<ProductFileSyncOutcome> {
      if (lifecycle.busy.value || !lifecycle.initialized.value) return DEFERRED
      const isOpen = path === document.filePath.value
      // Taken before any waiting, so that each edit from here on turns `mayReplace` false for the
      // open project.
      const isUntouched = changes.untouched()
      const mayReplace = () => !isOpen || (isUntouched() && !activeBlocked())
      const isOwnedByUser = isOpen && (changes.isDirty.value || !guards.saveAllowed.value)
      if (isOwnedByUser || !mayReplace()) return DEFERRED
      try {
        return await lifecycle.hold(() => rewrite(path, supplier, mayReplace))
      } catch (error) {
        logFailure('自动更新产品资料', error)
        return FAILED
      }
    },
  }
}
