import { ref } from 'vue'
import { appConfig } from '@/config/appConfig'
import { useSheetStore } from '@/stores/sheet/sheetStore'
import { until } from '@/stores/until'

export type Lifecycle = ReturnType<typeof createLifecycle>

/** Lets one operation at a time open, save, replace or close the project. */
export function createLifecycle() {
  const sheet = useSheetStore()
  const busy = ref(false)
  /** The open project is about to give way to another one, or to the end. */
  const isLeaving = ref(false)
  const initialized = ref(false)

  const isIdle = () => !busy.value && !sheet.historyBusy

  async function hold<T>(work: () => Promise<T>): Promise<T> {
    busy.value = true
    try {
      return await work()
    } finally {
      busy.value = false
      isLeaving.value = false
    }
  }

  /** False at once while something else runs. */
  async function holdIfIdle(work: () => Promise<boolean>): Promise<boolean> {
    return isIdle() && hold(work)
  }

  /** Null: something else ran for too long, and the work was not done. */
  async function holdWhenIdle<T>(work: () => Promise<T>): Promise<T | null> {
    const latest = performance.now() + appConfig.projectIdleWaitMs
    while (!isIdle()) {
      const remainingMs = latest - performance.now()
      if (remainingMs <= 0) return null
      await until(isIdle, remainingMs)
    }
    return hold(work)
  }

  return { busy, isLeaving, initialized, isIdle, hold, holdIfIdle, holdWhenIdle }
}
