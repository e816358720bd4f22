import { computed, toRaw } from 'vue'
import { agreedBaseline } from '@/core/productData/agreement'
import type { ProductBaseline } from '@/core/productData/baseline'
import type { LinkedSheet } from '@/core/productData/linkedColumns'
import type { ProductRow } from '@/core/productData/productColumns'
import { diffInSteps, type ProductDiff } from '@/core/productData/productDiff'
import { runInSlices } from '@/core/slices'
import { writeLog } from '@/stores/pageLog'
import { findPrintedRows } from '@/stores/printLog/printedRows'
import { projectRef } from '@/stores/project/projectLife'
import { useProjectStore } from '@/stores/project/projectStore'
import { useSheetStore } from '@/stores/sheet/sheetStore'
import type { ProductSource } from './productSource'

interface ComparedLink {
  readonly baseline: ProductBaseline
  readonly diff: ProductDiff
}

export type LinkDiff = ReturnType<typeof createLinkDiff>

/** How the open project stands to the local product rows. It follows syncs, not each edit. */
export function createLinkDiff(source: ProductSource) {
  const { status, enabled, dataVersion, dataTime, allRemoteRows } = source
  const project = useProjectStore()
  const sheet = useSheetStore()
  const compared = projectRef<ComparedLink | null>(null)
  let lastTicket = 0

  const link = computed(() => (enabled.value ? project.productLink : null))
  const diff = computed(() => compared.value?.diff ?? null)

  const banner = computed(() => {
    if (!link.value || !diff.value || diff.value.isEmpty) return null
    const { ignoredVersion } = link.value
    if (ignoredVersion !== null && ignoredVersion === dataVersion.value) return null
    const { modified, added, removed } = diff.value
    return { modified: modified.length, added: added.length, removed: removed.length }
  })

  async function refreshDiff(): Promise<void> {
    const ticket = ++lastTicket
    const upTo = dataTime.value
    const remote = await linkedRows()
    const printedRowIds = remote && (await findPrintedRows())
    if (remote) await agreeOn(remote, upTo)
    if (ticket !== lastTicket) return
    // The link as it is now: columns may have moved while the rows were read.
    const current = link.value
    if (!remote || !printedRowIds || !current) {
      compared.value = null
      return
    }
    const steps = diffInSteps(current, sheetNow(), remote, printedRowIds, upTo)
    const found = await runInSlices(steps)
    if (ticket === lastTicket) compared.value = { baseline: current.baseline, diff: found }
  }

  /**
   * Before the source's next word, and before the sheet leaves this computer. Neither fails with it.
   */
  async function noteAgreement(): Promise<void> {
    try {
      const upTo = dataTime.value
      const remote = await linkedRows()
      if (remote) await agreeOn(remote, upTo)
    } catch (error) {
      writeLog('warn', '对照产品资料失败', error)
    }
  }

  async function agreeOn(remote: readonly ProductRow[], upTo: string | null): Promise<void> {
    for (let current = link.value; current;) {
      const baseline = await runInSlices(agreedBaseline(current, sheetNow(), remote, upTo))
      if (link.value === current) return project.noteBaseline(baseline)
      current = link.value
    }
  }

  /** Null while there is nothing to compare. */
  async function linkedRows(): Promise<readonly ProductRow[] | null> {
    return link.value && status.value?.lastSyncedAt ? allRemoteRows() : null
  }

  /** A copy: rows may come and go between the slices. */
  function sheetNow(): LinkedSheet {
    return { columns: sheet.columns, rows: [...toRaw(sheet.rows)] }
  }

  /** An update that was undone is on offer again at once. */
  async function followReplay(): Promise<void> {
    if (link.value && link.value.baseline !== compared.value?.baseline) await refreshDiff()
  }

  function ignoreCurrent(): void {
    if (!project.productLink || dataVersion.value === null) return
    project.setProductLink({ ...project.productLink, ignoredVersion: dataVersion.value })
  }

  return { diff, banner, refreshDiff, noteAgreement, followReplay, ignoreCurrent }
}
