import { getCurrentScope, reactive, ref } from 'vue'
import type { CloudResult, CloudResultCode } from '@bridge/cloud/cloudResult'
import { withFallback } from '@/stores/cloud/cloudCalls'
import { cloudPermissionErrorText } from '@/utils/errorMessages'
import { failureTeller } from '../parts/formError'

/** A screen's one error line, and the marks of what it has under way. */
export function useRequests(
  /** What a request counts as that is rejected instead of answered. */
  rejectedCode: CloudResultCode,
  /** False behind another tab. */
  isShown = () => true,
  errorText: (code: CloudResultCode) => string = cloudPermissionErrorText,
) {
  const error = ref('')
  const busy = reactive(new Set<string>())
  const tellFailure = failureTeller(error, isShown)
  const screen = getCurrentScope()
  /** For what is only read: nobody else wants the answer. */
  const isOpen = () => screen?.active !== false

  function ask<Value>(request: () => Promise<CloudResult<Value>>): Promise<CloudResult<Value>> {
    return withFallback('团队与权限请求调用失败', request, { ok: false, code: rejectedCode })
  }

  function showFailure(code: CloudResultCode): void {
    error.value = errorText(code)
  }

  /** The mark stays until `onSuccess` has ended too. An answer no longer wanted changes nothing. */
  async function run<Value>(
    mark: string,
    request: () => Promise<CloudResult<Value>>,
    onSuccess: (value: Value) => unknown,
    isWanted = () => true,
  ): Promise<void> {
    busy.add(mark)
    error.value = ''
    try {
      const answer = await ask(request)
      if (!isWanted()) return
      if (answer.ok) await onSuccess(answer.value)
      else tellFailure(errorText(answer.code))
    } finally {
      busy.delete(mark)
    }
  }

  return { error, busy, isOpen, ask, showFailure, tellFailure, run }
}
