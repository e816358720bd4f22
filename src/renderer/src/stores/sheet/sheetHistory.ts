/*
 * Runs undoable steps one at a time and tells Vue when the stack has changed. Recording, undo and
 * redo pass through the same guard, which refuses a step while an asynchronous one is unfinished.
 * Followers join a change when it is recorded and run after it in both directions. A clear that is
 * asked for in the middle of a step can wait until that step has settled.
 */
import { computed, markRaw, ref, shallowRef, triggerRef } from 'vue'
import { CommandStack, type HistoryCommand, type StepResult } from '@/core/history/commandStack'
import type { StepFollower } from './sheetContract'

type StepChange = Pick<HistoryCommand, 'do' | 'undo'>

export type SheetHistory = ReturnType<typeof createSheetHistory>

export function createSheetHistory() {
  // Triggered by hand after each step: the stack itself is not observable.
  const stack = shallowRef(markRaw(new CommandStack()))
  const isBusy = ref(false)
  const replayCount = ref(0)
  const followers = new Set<StepFollower>()
  let isClearDue = false

  function run(step: () => StepResult): StepResult {
    // The refused step is not even called, so nothing reaches the stack.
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
      // Also reached when the step rejects, so a failure does not block the history. The trigger
      // comes last, so that canUndo and canRedo are computed from the stack after a waiting clear.
      isBusy.value = false
      if (isClearDue) stack.value.clear()
      isClearDue = false
      triggerRef(stack)
    }
  }

  /** An undo or a redo, counted once it is whole. */
  function replay(step: () => StepResult): StepResult {
    const result = run(step)
    if (result instanceof Promise) return result.finally(() => (replayCount.value += 1))
    if (result) replayCount.value += 1
    return result
  }

  /** False: another step runs, and nothing has changed. */
  function record(label: string, change: StepChange): boolean {
    return run(() => stack.value.push({ label, ...withFollowers(change) })) === true
  }

  function withFollowers(change: StepChange): StepChange {
    // Asked once, while the step is being recorded; the answers stay with that step. A follower
    // added later does not join older steps, and one removed later still runs for them.
    const follows = [...followers].map((follower) => follower())
    const followAll = () => follows.forEach((follow) => follow())
    const after = (completion: void | Promise<void>) =>
      completion ? completion.then(followAll) : followAll()
    return {
      do: () => after(change.do()),
      undo: (onProgress) => after(change.undo(onProgress)),
    }
  }

  function addStepFollower(follower: StepFollower): () => void {
    followers.add(follower)
    return () => followers.delete(follower)
  }

  /** Throws while a step runs. */
  function clear(): void {
    stack.value.clear()
    triggerRef(stack)
  }

  function clearWhenSettled(): void {
    // The wish is only noted here and finish carries it out; several wishes during one step lead
    // to a single clear.
    if (isBusy.value) isClearDue = true
    else clear()
  }

  return {
    isBusy,
    replayCount,
    canUndo: computed(() => !isBusy.value && stack.value.canUndo),
    canRedo: computed(() => !isBusy.value && stack.value.canRedo),
    undo: (onProgress?: (completed: number, total: number) => void) =>
      replay(() => stack.value.undo(onProgress)),
    redo: () => replay(() => stack.value.redo()),
    record,
    addStepFollower,
    clear,
    clearWhenSettled,
  }
}
