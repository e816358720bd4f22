import { onScopeDispose, shallowRef } from 'vue'

/** What the service says a change would do. It holds only for the change that was sent. */
export function usePreview<Answer>() {
  const answer = shallowRef<Answer | null>(null)
  let withdrawals = 0

  function withdraw(): void {
    answer.value = null
    withdrawals++
  }
  onScopeDispose(withdraw)

  /** Taken when a preview is sent: answers later whether nothing has withdrawn it since. */
  function ticket(): () => boolean {
    const withdrawalsBefore = withdrawals
    return () => withdrawals === withdrawalsBefore
  }

  return { answer, withdraw, ticket }
}
