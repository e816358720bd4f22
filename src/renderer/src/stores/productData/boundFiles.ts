import { computed, shallowReactive, shallowRef } from 'vue'
import { productTexts } from '@/config/productTexts'
import { now } from '@/core/identifiers'
import {
  PRODUCT_AUTO_SETTINGS,
  productAutoBindings,
  type ProductAutoBinding,
} from '@/core/productData/autoBindings'
import { cutText } from '@/core/cutText'
import type { BoundFileUpdate } from '@/core/productData/boundFileText'
import type { ProductRow } from '@/core/productData/productColumns'
import { startSheetFileTask } from '@/core/sheetFiles/worker/startSheetFileTask'
import { runInSlices } from '@/core/slices'
import type { Blocked } from '@/stores/project/projectContract'
import { projectRef } from '@/stores/project/projectLife'
import { useProjectStore } from '@/stores/project/projectStore'
import { oneAtATime } from './oneAtATime'
import type { ProductSource } from './productSource'

export type BoundFiles = ReturnType<typeof createBoundFiles>

/** As many as take a few milliseconds. */
const ROWS_PER_STEP = 1000
const CHARACTERS_PER_STEP = 1_000_000

const NOT_WRITTEN = {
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
  const isOpenProjectRewritten = projectRef(false)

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
    const remote = await listsOf(await source.allRemoteRows())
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
    remote: readonly Blob[],
    dataVersion: string,
  ): Promise<string> {
    let text = ''
    const outcome = await project.syncBoundProductFile(path, isUserBusy, async (content) => {
      const file = { content: await blobOf(content), remote }
      const request = { ...file, supplier, dataVersion, now: now() }
      const change = await startSheetFileTask('updateBound', request).promise
      text = noticeOf(change)
      return change.kind === 'write' ? change.text : null
    })
    if (outcome === 'failed') return productTexts.autoFailed
    if (outcome === 'deferred') return productTexts.autoDeferred
    if (outcome === 'updated' && path === project.filePath) {
      isOpenProjectRewritten.value = true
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
    isOpenProjectRewritten: () => isOpenProjectRewritten.value,
  }
}

function noticeOf(change: BoundFileUpdate): string {
  return change.kind === 'write'
    ? productTexts.autoDone(change.added, change.modified, change.unchecked)
    : NOT_WRITTEN[change.kind]
}

async function listsOf(rows: readonly ProductRow[]): Promise<Blob[]> {
  const lists: Blob[] = []
  function* write(): Generator<void> {
    for (let start = 0; start < rows.length; start += ROWS_PER_STEP) {
      lists.push(new Blob([JSON.stringify(rows.slice(start, start + ROWS_PER_STEP))]))
      yield
    }
  }
  await runInSlices(write())
  return lists
}

async function blobOf(text: string): Promise<Blob> {
  const pieces: Blob[] = []
  function* write(): Generator<void> {
    for (let start = 0; start < text.length;) {
      // Half of a character would not survive.
      const piece = cutText(text.slice(start), CHARACTERS_PER_STEP)
      pieces.push(new Blob([piece]))
      start += piece.length
      yield
    }
  }
  await runInSlices(write())
  return new Blob(pieces)
}
