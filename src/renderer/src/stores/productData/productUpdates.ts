import { defineStore } from 'pinia'
import { ref } from 'vue'

/** Counts the updates that have changed the sheet. What was taken from it before shows old prices. */
export const useProductUpdates = defineStore('productUpdates', () => {
  const count = ref(0)
  return { count }
})
