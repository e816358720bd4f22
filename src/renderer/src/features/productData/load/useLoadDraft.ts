import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { productTexts } from '@/config/productTexts'
import { scene } from '@/config/scene'
import { toast } from '@/controls/toasts/toasts'
import { parseStyleList, suppliersOf } from '@/core/productData/importScopes'
import type { ProductRow } from '@/core/productData/productColumns'
import type { ImportMode } from '@/core/sheet/data/prepareImport'
import { olderRowsNotice } from '@/stores/print/olderRows'
import { isAllOut } from '@/stores/printLog/isAllOut'
import { useProductData } from '@/stores/productData/useProductData'
import { useSheetStore } from '@/stores/sheet/sheetStore'
import { supplierOptionsOf } from '../supplierOptions'
import { useProductOffer } from './useProductOffer'

export type LoadDraft = ReturnType<typeof useLoadDraft>

interface LoadChoice {
  selectedSuppliers: string[]
  selectedStyles: string[]
  styleText: string
  scopeAll: boolean
  mode: ImportMode
}

const FAILURE = { text: productTexts.loadFailed, isError: true }

/** What the user has chosen to load, and what that comes to. */
export function useLoadDraft() {
  const products = useProductData()
  const recent = ref(false)
  const choice = reactive(firstChoice(false))
  const busy = ref(false)
  const message = shallowRef<{ text: string; isError: boolean } | null>(null)
  const { available, reading, hasRows } = useProductOffer(recent, () => (message.value = FAILURE))

  // What was loaded would read as the rows of the next choice.
  watch(choice, () => {
    if (!message.value?.isError) message.value = null
  })

  const styleList = computed(() => [
    ...new Set([...choice.selectedStyles, ...parseStyleList(choice.styleText)]),
  ])
  const scope = computed(() => ({
    styleNos: choice.scopeAll ? null : styleList.value,
    suppliers: choice.selectedSuppliers,
  }))
  const supplierOptions = computed(() => supplierOptionsOf(suppliersOf(available.value)))
  const styleOptions = computed(() => {
    const everyStyle = { styleNos: null, suppliers: choice.selectedSuppliers }
    return styleOptionsOf(products.rowsForImport(available.value, everyStyle, recent.value))
  })

  const preview = computed(() => {
    const { styleNos } = scope.value
    if (reading.value || !hasRows.value || styleNos?.length === 0) return null
    const rows = products.rowsForImport(available.value, scope.value, recent.value)
    const found = new Set(rows.map(({ fields }) => fields.styleNo))
    const missing = styleNos?.filter((styleNo) => !found.has(styleNo)) ?? []
    return { rows: rows.length, styles: found.size, missing }
  })
  const canLoad = computed(() => !busy.value && !products.isSyncing && Boolean(preview.value?.rows))

  function changeSource(isRecent: boolean): void {
    if (recent.value === isRecent) return
    recent.value = isRecent
    Object.assign(choice, firstChoice(isRecent))
    message.value = null
  }

  async function sync(): Promise<void> {
    message.value = null
    await products.syncNow()
  }

  async function captureUpdates(): Promise<void> {
    changeSource(true)
    if (products.loggedIn) await sync()
  }

  async function submitLoad(): Promise<void> {
    if (!canLoad.value) return
    busy.value = true
    message.value = null
    const wasAllOut = isAllOut()
    try {
      const result = await products.load(scope.value, choice.mode, recent.value)
      const text = result.ok ? loadedText(result.rows, wasAllOut) : result.message
      message.value = { text, isError: !result.ok }
      if (result.ok) toast.success(text)
    } catch {
      message.value = FAILURE
    } finally {
      busy.value = false
    }
  }

  return {
    recent,
    choice,
    busy,
    message,
    reading,
    hasRows,
    supplierOptions,
    styleOptions,
    preview,
    canLoad,
    changeSource,
    sync,
    captureUpdates,
    submitLoad,
  }
}

/** Recent products are picked one by one and join the sheet; the catalogue replaces it. */
function firstChoice(isRecent: boolean): LoadChoice {
  return {
    selectedSuppliers: [],
    selectedStyles: [],
    styleText: '',
    scopeAll: !isRecent,
    mode: isRecent ? 'append' : 'overwrite',
  }
}

/** While an order is being put together, the rows that it has already are wanted. */
function loadedText(rows: number, wasAllOut: boolean): string {
  const firstLoaded = useSheetStore().totalRows - rows
  const isOlder = (rowIndex: number) => wasAllOut && rowIndex < firstLoaded
  const notice = olderRowsNotice(isOlder, scene.importExcel.olderRows)
  return productTexts.loadDone(rows) + (notice ?? '')
}

/** The first row of a style number gives its name. */
function styleOptionsOf(rows: readonly ProductRow[]) {
  const names = new Map<string, string>()
  for (const { fields } of rows) {
    if (fields.styleNo && !names.has(fields.styleNo)) names.set(fields.styleNo, fields.productName)
  }
  return [...names].map(([value, name]) => ({ value, label: name ? `${value} · ${name}` : value }))
}
