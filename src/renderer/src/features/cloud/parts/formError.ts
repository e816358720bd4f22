import { getCurrentScope, watch, type Ref } from 'vue'
import { toast } from '@/controls/toasts/toasts'

/** What was said of a form's fields goes as soon as it is no longer true of them. */
export function clearWhenMended(error: Ref<string>, problem: () => string): void {
  watch(problem, (_, before) => {
    if (error.value === before) error.value = ''
  })
}

/** Says why a change has failed: in its form, or in a notice to whoever has left that meanwhile. */
export function failureTeller(error: Ref<string>, isShown = () => true): (text: string) => void {
  const form = getCurrentScope()
  return (text) => {
    error.value = text
    if (text && (form?.active === false || !isShown())) toast.error(text)
  }
}
