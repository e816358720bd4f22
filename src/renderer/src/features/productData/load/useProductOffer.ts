import { computed, ref, shallowRef, watch, type Ref } from 'vue'
import type { ProductRow } from '@/core/productData/productColumns'
import { useProductData } from '@/stores/productData/useProductData'

/** The rows that the chosen source has to offer. A sync empties the offer while it runs. */
export function useProductOffer(recent: Readonly<Ref<boolean>>, onFailure: () => void) {
  const products = useProductData()
  const available = shallowRef<readonly ProductRow[]>([])
  const reading = ref(false)
  const hasRows = computed(() => (products.status?.rowCount ?? 0) > 0)
  let readTicket = 0

  async function refreshAvailable(): Promise<void> {
    const ticket = ++readTicket
    reading.value = true
    const isOnOffer = hasRows.value && !products.isSyncing
    const rows = isOnOffer ? await products.allRemoteRows(recent.value).catch(() => null) : []
    if (ticket !== readTicket) return
    available.value = rows ?? []
    reading.value = false
    if (!rows) onFailure()
  }

  // At once, not after the dialog's check: without a network that takes a minute.
  watch([recent, () => products.isSyncing, () => products.rowsKey], refreshAvailable, {
    immediate: true,
  })

  return { available, reading, hasRows }
}
