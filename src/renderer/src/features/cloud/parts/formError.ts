import { watch, type Ref } from 'vue'

/** What was said of a form's fields goes as soon as it is no longer true of them. */
export function clearWhenMended(error: Ref<string>, problem: () => string): void {
  watch(problem, (_, before) => {
    if (error.value === before) error.value = ''
  })
}
