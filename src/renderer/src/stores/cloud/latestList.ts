import { ref, shallowRef } from 'vue'
import type { CloudResult, CloudResultCode } from '@bridge/cloud/cloudResult'
import { askCloud } from './cloudCalls'

/** A list that is read again and again. Answers may overtake each other: only the latest counts. */
export function latestList<Item>(logMessage: string, read: () => Promise<CloudResult<Item[]>>) {
  const items = shallowRef<readonly Item[]>([])
  const loaded = ref(false)
  const errorCode = ref<CloudResultCode | null>(null)
  let latestRequest = 0

  /** Answers whether the items were replaced. A failure keeps the earlier ones. */
  async function refresh(): Promise<boolean> {
    const request = ++latestRequest
    const result = await askCloud(logMessage, read)
    if (request !== latestRequest) return false
    if (result.ok) items.value = result.value
    errorCode.value = result.ok ? null : result.code
    loaded.value = true
    return result.ok
  }

  /** No answer that is still on its way lands afterwards. */
  function clear(): void {
    latestRequest++
    items.value = []
    loaded.value = false
    errorCode.value = null
  }

  return { items, loaded, errorCode, refresh, clear }
}
