import { watch } from 'vue'

/** Settles as soon as the condition holds, or when the time is up. */
export function until(condition: () => boolean, timeoutMs?: number): Promise<void> {
  return new Promise((resolve) => {
    if (condition()) return resolve()
    const finish = () => {
      stop()
      clearTimeout(timer)
      resolve()
    }
    const timer = timeoutMs === undefined ? undefined : setTimeout(finish, timeoutMs)
    const stop = watch(condition, (holds) => holds && finish(), { flush: 'sync' })
  })
}
