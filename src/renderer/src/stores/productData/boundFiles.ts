import { computed, shallowReactive, shallowRef } from 'vue'
import { productTexts } from '@/config/productTexts'
import { now } from '@/core/identifiers'
import {
  PRODUCT_AUTO_SETTINGS,
  productAutoBindings,
  type ProductAutoBinding,
} from '@/core/productData/autoBindings'
import { planProductAutoSync, type ProductAutoSyncPlan } from '@/core/productData/autoSyncPlan'
import type { ProductRow } from '@/core/productData/productColumns'
import type { Blocked } from '@/stores/project/projectContract'
import { useProjectStore } from '@/stores/project/projectStore'
import { oneAtATime } from './oneAtATime'
import type { ProductSource } from './productSource'

export type BoundFiles = ReturnType<typeof createBoundFiles>

const NOT_WRITTEN = {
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
  let rewrittenGeneration: number | null = null

  function loadBindings(): Promise<void> {
    reading ??= api.store.get(PRODUCT_AUTO_SETTINGS).then(
      (stored) => void (bindings.value = productAutoBindings(stored)),
      () => void (reading = null),
    )
    return reading
  }

  async function storeBindings(list: readonly ProductAutoBinding[]): Promise<void> {
    await loadBindings()
    const plain = list.map(({ path, supplier }) => ({ path, supplier }))
    await api.store.set(PRODUCT_AUTO_SETTINGS, plain)
    bindings.value = plain
  }

  /** Again where a sync has ended meanwhile: whoever asked after it joined this run. */
  async function runAutoSync(): Promise<void> {
    const version = source.dataVersion.value
    await updateAll()
    if (source.dataVersion.value !== version) await runAutoSync()
  }

  async function updateAll(): Promise<void> {
    const { dataVersion, lastSyncedAt, offline } = source.status.value ?? {}
    const isReady = source.loggedIn.value && !source.isSyncing.value && !offline
    if (bindings.value.length === 0 || !isReady || !lastSyncedAt || !dataVersion) return
    const isUndisturbed = source.undisturbed()
    const remote = await source.allRemoteRows()
    if (!isUndisturbed()) return
    for (const binding of bindings.value) {
      if (!isStillBound(binding)) continue
      bindingResults.set(binding.path, await update(binding, remote, dataVersion))
    }
  }

  function isStillBound({ path, supplier }: ProductAutoBinding): boolean {
    return bindings.value.some((other) => other.path === path && other.supplier === supplier)
  }

  async function update(
    { path, supplier }: ProductAutoBinding,
    remote: readonly ProductRow[],
    dataVersion: string,
  ): Promise<string> {
    const request = { remote, supplier, dataVersion, newRowId: () => crypto.randomUUID() }
    let text = ''
    const outcome = await project.syncBoundProductFile(path, isUserBusy, (stored) => {
      const plan = planProductAutoSync({ ...request, project: stored, now: now() })
      text = textOf(plan)
      return plan.kind === 'write' ? plan.project : null
    })
    if (outcome === 'failed') return productTexts.autoFailed
    if (outcome === 'deferred') return productTexts.autoDeferred
    if (outcome === 'updated' && path === project.filePath) {
      rewrittenGeneration = project.loadGeneration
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
    /** The project in the stores came from an update of ours, not from the user. */
    isOpenProjectRewritten: () => rewrittenGeneration === project.loadGeneration,
  }
}

function textOf(plan: ProductAutoSyncPlan): string {
  return plan.kind === 'write'
    ? productTexts.autoDone(plan.added, plan.modified, plan.unchecked)
    : NOT_WRITTEN[plan.kind]
}
