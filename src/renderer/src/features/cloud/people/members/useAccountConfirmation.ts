import { shallowRef } from 'vue'
import type { ConfirmationMessage } from '../accountActionTexts'

type Action = () => Promise<void>

/** Holds at most one action that waits for the user's yes; the first to ask stays. */
export function useAccountConfirmation() {
  const pending = shallowRef<(ConfirmationMessage & { run: Action }) | null>(null)

  function request(message: ConfirmationMessage, run: Action): void {
    pending.value ??= { ...message, run }
  }

  async function confirm(): Promise<void> {
    const confirmed = pending.value
    cancel()
    await confirmed?.run()
  }

  function cancel(): void {
    pending.value = null
  }

  return { pending, request, confirm, cancel }
}
