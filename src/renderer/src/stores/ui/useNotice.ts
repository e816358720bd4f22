import { computed, onScopeDispose } from 'vue'
import { appConfig } from '@/config/appConfig'
import { projectRef } from '../project/projectLife'

/**
 * One short message about the open project, such as what can be undone there. It goes by itself; a
 * new one takes its place and the full time.
 */
export function useNotice() {
  const notice = projectRef('')
  let timer: ReturnType<typeof setTimeout> | undefined
  onScopeDispose(() => clearTimeout(timer))

  function showNotice(text: string): void {
    clearTimeout(timer)
    notice.value = text
    timer = setTimeout(() => (notice.value = ''), appConfig.noticeDurationMs)
  }

  return { notice: computed(() => notice.value), showNotice }
}
