import { computed, toRaw } from 'vue'
import type { ProductBaseline } from '@/core/productData/baseline'
import { diffInSteps, type ProductDiff } from '@/core/productData/productDiff'
import { runInSlices } from '@/core/slices'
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
    const remote = link.value && status.value?.lastSyncedAt ? await allRemoteRows() : null
    const printedRowIds = remote && (await findPrintedRows())
    if (ticket !== lastTicket) return
    // The link as it is now: columns may have moved while the rows were read.
    const current = link.value
    if (!remote || !printedRowIds || !current) {
      compared.value = null
      return
    }
    // A copy: rows may come and go between the slices.
    const sheetNow = { columns: sheet.columns, rows: [...toRaw(sheet.rows)] }
    const steps = diffInSteps(current, sheetNow, remote, printedRowIds, upTo)
    const found = await runInSlices(steps)
    if (ticket === lastTicket) compared.value = { baseline: current.baseline, diff: found }
  }

  /** An update that was undone is on offer again at once. */
  async function followReplay(): Promise<void> {
    if (link.value && link.value.baseline !== compared.value?.baseline) await refreshDiff()
  }

  function ignoreCurrent(): void {
    if (!project.productLink || dataVersion.value === null) return
    project.setProductLink({ ...project.productLink, ignoredVersion: dataVersion.value })
  }

  return { diff, banner, refreshDiff, followReplay, ignoreCurrent }
}
