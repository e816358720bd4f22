import { computed, onScopeDispose, ref } from 'vue'
import { appConfig } from '@/config/appConfig'

/** One short message that goes by itself. A new one takes its place and the full time. */
export function useNotice() {
  const notice = ref('')
  let timer: ReturnType<typeof setTimeout> | undefined
  onScopeDispose(() => clearTimeout(timer))

  function showNotice(text: string): void {
    clearTimeout(timer)
    notice.value = text
    timer = setTimeout(() => (notice.value = ''), appConfig.noticeDurationMs)
  }

  return { notice: computed(() => notice.value), showNotice }
}
