import { ref } from 'vue'
import { appConfig } from '@/config/appConfig'
import { useSheetStore } from '@/stores/sheet/sheetStore'
import { until } from '@/stores/until'

export type Lifecycle = ReturnType<typeof createLifecycle>

/** Lets one operation at a time open, save, replace or close the project. */
export function createLifecycle() {
  const sheet = useSheetStore()
  const busy = ref(false)
  const initialized = ref(false)

  const isIdle = () => !busy.value && !sheet.historyBusy

  async function hold<T>(work: () => Promise<T>): Promise<T> {
    busy.value = true
    try {
      return await work()
    } finally {
      busy.value = false
    }
  }

  /** False at once while something else runs. */
  async function holdIfIdle(work: () => Promise<boolean>): Promise<boolean> {
    return isIdle() && hold(work)
  }

  /** Null: something else ran for too long, or came first, and the work was not done. */
  async function holdWhenIdle<T>(work: () => Promise<T>): Promise<T | null> {
    await until(isIdle, appConfig.projectIdleWaitMs)
    return isIdle() ? hold(work) : null
  }

  return { busy, initialized, isIdle, hold, holdIfIdle, holdWhenIdle }
}
