/*
 * Keeps the list of project files bound to the product data and updates them one after another.
 * The bindings are read from the store once and replaced as a whole when saved. A run of autoSync
 * goes through them if the source is ready, has the project store update each file, and records a
 * notice by path. It repeats while the product data moves on under it.
 */
import { computed, shallowReactive, shallowRef } from 'vue'
import { productTexts } from '@/config/productTexts'
import {
  PRODUCT_AUTO_SETTINGS,
  productAutoBindings,
  type ProductAutoBinding,
} from '@/core/productData/autoBindings'
import type { Blocked, ProductFileSyncOutcome } from '@/stores/project/projectContract'
import { useProjectStore } from '@/stores/project/projectStore'
import { oneAtATime } from './oneAtATime'
import type { ProductSource } from './productSource'

export type BoundFiles = ReturnType<typeof createBoundFiles>

/**
 * A text for each outcome that is not a write. A failed update and an unreadable file read the
 * same to the user.
 */
const NOT_WRITTEN = {
  failed: productTexts.autoFailed,
  deferred: productTexts.autoDeferred,
  unreadable: productTexts.autoFailed,
  invalid: productTexts.autoInvalid,
  'missing-suppliers': productTexts.missingSuppliers,
  'supplier-not-found': productTexts.autoSupplierNotFound,
  unchanged: productTexts.autoCurrent,
}

/** The project files that follow the product data by themselves. */
export function createBoundFiles(source: ProductSource, isUserBusy: Blocked) {
  const project = useProjectStore()
  const bindings = shallowRef<readonly ProductAutoBinding[]>([])
  /** By path. They outlive their bindings. */
  const bindingResults = shallowReactive(new Map<string, string>())
  let reading: Promise<void> | null = null

  function loadBindings(): Promise<void> {
    // Callers share one read. A failure is swallowed and forgotten: the list stays as it is, and
    // the next call tries again.
    reading ??= api.store.get(PRODUCT_AUTO_SETTINGS).then(
      (stored) => void (bindings.value = productAutoBindings(stored)),
      () => void (reading = null),
    )
    return reading
  }

  async function storeBindings(list: readonly ProductAutoBinding[]): Promise<void> {
    // A first read still under way would otherwise finish later and put the old list over the new
    // one.
    await loadBindings()
    const plain = list.map(({ path, supplier }) => ({ path, supplier }))
    await api.store.set(PRODUCT_AUTO_SETTINGS, plain)
    // Set after the store has accepted it, so a failed save leaves the bindings in use unchanged.
    bindings.value = plain
  }

  /** Again where a sync has ended meanwhile: whoever asked after it joined this run. */
  async function runAutoSync(): Promise<void> {
    const version = source.dataVersion.value
    await updateAll()
    // If the run began at version 7 and a sync brought 8 meanwhile, files done early hold 7. It
    // ends once a whole pass sees no new version.
    if (source.dataVersion.value !== version) await runAutoSync()
  }

  async function updateAll(): Promise<void> {
    // A missing status leaves lastSyncedAt undefined, so the pass ends before any file is touched.
    const { dataVersion, lastSyncedAt, offline } = source.status.value ?? {}
    const isReady = source.loggedIn.value && !source.isSyncing.value && !offline
    if (bindings.value.length === 0 || !isReady || !lastSyncedAt || !dataVersion) return
    for (const binding of bindings.value) {
      // The loop walks the list as it was at the start, while a save may replace it during an
      // await. A file unbound since, or bound to another supplier, is skipped.
      if (!isStillBound(binding)) continue
      bindingResults.set(binding.path, await update(binding))
    }
  }

  function isStillBound({ path, supplier }: ProductAutoBinding): boolean {
    return bindings.value.some((other) => other.path === path && other.supplier === supplier)
  }

  async function update({ path, supplier }: ProductAutoBinding): Promise<string> {
    const outcome = await project.syncBoundProductFile(path, supplier, isUserBusy)
    const text = noticeOf(outcome)
    // Compared after the await, so the notice appears if the written file is the one open now.
    if (outcome.kind === 'write' && path === project.filePath) {
      project.showTransientNotice(text)
    }
    return text
  }

  return {
    bindings: computed(() => bindings.value),
    bindingResults: computed((): ReadonlyMap<string, string> => bindingResults),
    loadBindings,
    storeBindings,
    autoSync: oneAtATime(runAutoSync),
  }
}

function noticeOf(outcome: ProductFileSyncOutcome): string {
  // What was unticked is told with the counts of added and modified rows; other kinds have a fixed
  // text.
  return outcome.kind === 'write'
    ? productTexts.autoDone(outcome.added, outcome.modified, outcome.unchecked)
    : NOT_WRITTEN[outcome.kind]
}
