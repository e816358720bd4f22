import { defineStore } from 'pinia'
import { ref } from 'vue'
import { until } from '../until'

/** Counts the updates that have changed the sheet. What was taken from it before shows old prices. */
export const useProductUpdates = defineStore('productUpdates', () => {
  const count = ref(0)
  const underWay = ref(0)

  return {
    count,
    /** A job that is started meanwhile in the preview window waits for its end. */
    async run<Result>(update: () => Promise<Result>): Promise<Result> {
      underWay.value++
      try {
        return await update()
      } finally {
        underWay.value--
      }
    },
    settled: () => until(() => underWay.value === 0),
  }
})
