import { computed, ref, shallowRef } from 'vue'
import { productTexts } from '@/config/productTexts'
import { parseProject } from '@/core/document/parseProject'
import { isBindablePath } from '@/core/productData/autoBindings'
import { isLocalProject } from '@/core/productData/autoSyncPlan'
import { suppliersOf } from '@/core/productData/importScopes'
import { autoProductColumns } from '@/core/productData/linkedColumns'
import { useProductData } from '@/stores/productData/useProductData'
import { supplierOptionsOf } from '../supplierOptions'

const texts = productTexts.boundFiles
const ALL = 'all'
/** Keeps a supplier called "all" apart from all products. */
const SUPPLIER = 'supplier:'

interface Entry {
  readonly path: string
  /** Null until the user has chosen. */
  scope: string | null
}

/** The list of bound files while it is edited. Nothing of it counts before it is saved. */
export function useBoundFileDraft() {
  const products = useProductData()
  const entries = ref<Entry[]>([])
  const suppliers = shallowRef<readonly string[]>([])
  const busy = ref(false)
  const message = ref('')

  const canSave = computed(() => entries.value.every(({ scope }) => scope !== null))
  const scopeOptions = computed(() => {
    const chosen = entries.value.flatMap(({ scope }) => supplierOf(scope) ?? [])
    const named = supplierOptionsOf([...suppliers.value, ...chosen])
    return [
      { value: ALL, label: texts.allProducts },
      ...named.map(({ value, label }) => ({ value: SUPPLIER + value, label })),
    ]
  })

  /** The work answers what to tell the user, if anything. */
  async function act(work: () => Promise<string | void>, failure: string = texts.unreadable) {
    busy.value = true
    message.value = ''
    message.value = (await work().catch(() => failure)) ?? ''
    busy.value = false
  }

  async function refreshSuppliers(): Promise<void> {
    suppliers.value = suppliersOf(await products.allRemoteRows())
  }

  async function open(): Promise<void> {
    await products.loadBindings()
    entries.value = products.bindings.map(({ path, supplier }) => ({
      path,
      scope: supplier === null ? ALL : SUPPLIER + supplier,
    }))
    await refreshSuppliers()
  }

  async function pick(): Promise<string | void> {
    const chosen = await api.file.openDialog()
    if (!chosen.ok) return texts.unreadable
    const path = chosen.data
    if (path === null || entries.value.some((entry) => entry.path === path)) return
    const refusal = await refusalOf(path)
    if (refusal) return refusal
    entries.value.push({ path, scope: null })
  }

  async function checkNow(): Promise<string | void> {
    const result = await products.syncNow()
    return result.ok ? refreshSuppliers() : result.failure.message
  }

  async function save(): Promise<void> {
    if (!canSave.value) return
    await products.saveBindings(
      entries.value.map(({ path, scope }) => ({ path, supplier: supplierOf(scope) })),
    )
  }

  void act(open)

  return {
    entries,
    busy,
    message,
    canSave,
    scopeOptions,
    pick: () => act(pick),
    checkNow: () => act(checkNow),
    save: () => act(save, texts.notSaved),
  }
}

function supplierOf(scope: string | null): string | null {
  return scope?.startsWith(SUPPLIER) ? scope.slice(SUPPLIER.length) : null
}

async function refusalOf(path: string): Promise<string | null> {
  if (!isBindablePath(path)) return productTexts.autoInvalid
  // Passive: looking into a file does not make it the open one.
  const read = await api.file.readWithDigest(path, true)
  if (!read.ok) return texts.unreadable
  const { project, versionTooNew } = parseProject(read.data.content)
  const isFit = !versionTooNew && isLocalProject(project) && autoProductColumns(project) !== null
  return isFit ? null : productTexts.autoInvalid
}
