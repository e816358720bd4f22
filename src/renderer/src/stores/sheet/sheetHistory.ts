import { computed, markRaw, ref, shallowRef, triggerRef } from 'vue'
import { CommandStack, type HistoryCommand, type StepResult } from '@/core/history/commandStack'

export type SheetHistory = ReturnType<typeof createSheetHistory>

export function createSheetHistory() {
  // Triggered by hand after each step: the stack itself is not observable.
  const stack = shallowRef(markRaw(new CommandStack()))
  const isBusy = ref(false)
  let isClearDue = false

  function run(step: () => StepResult): StepResult {
    if (isBusy.value) return false
    const result = step()
    if (result instanceof Promise) return finish(result)
    triggerRef(stack)
    return result
  }

  async function finish(completion: Promise<true>): Promise<true> {
    isBusy.value = true
    try {
      return await completion
    } finally {
      isBusy.value = false
      if (isClearDue) stack.value.clear()
      isClearDue = false
      triggerRef(stack)
    }
  }

  /** False: another step runs, and nothing has changed. */
  function record(label: string, change: Pick<HistoryCommand, 'do' | 'undo'>): boolean {
    return run(() => stack.value.push({ label, ...change })) === true
  }

  /** Throws while a step runs. */
  function clear(): void {
    stack.value.clear()
    triggerRef(stack)
  }

  function clearWhenSettled(): void {
    if (isBusy.value) isClearDue = true
    else clear()
  }

  return {
    isBusy,
    canUndo: computed(() => !isBusy.value && stack.value.canUndo),
    canRedo: computed(() => !isBusy.value && stack.value.canRedo),
    undo: (onProgress?: (completed: number, total: number) => void) =>
      run(() => stack.value.undo(onProgress)),
    redo: () => run(() => stack.value.redo()),
    record,
    clear,
    clearWhenSettled,
  }
}
