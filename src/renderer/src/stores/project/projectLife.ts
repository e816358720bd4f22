import { defineStore } from 'pinia'
import { ref, shallowRef, watch, type ShallowRef } from 'vue'

/** Counts the projects that were shown. */
export const useProjectLife = defineStore('projectLife', () => {
  const generation = ref(0)
  return { generation }
})

/**
 * A state that belongs to the open project, such as a dialog about it: the next project, which may
 * arrive at any moment, begins without it.
 */
export function projectRef<Value>(none: Value): ShallowRef<Value> {
  const state = shallowRef(none)
  onNextProject(() => (state.value = none))
  return state
}

/** Runs before anything can act on the next project, for as long as the caller lives. */
export function onNextProject(end: () => void): void {
  const life = useProjectLife()
  watch(() => life.generation, end, { flush: 'sync' })
}

/** For late answers: true until another project takes the place of the open one. */
export function sameProject(): () => boolean {
  const life = useProjectLife()
  const { generation } = life
  return () => life.generation === generation
}
