import { computed, shallowRef, toValue, watch, type MaybeRefOrGetter } from 'vue'
import type { LabelElement, SheetColumn } from '@/core/document/records'
import {
  bindingFingerprint,
  bindingIssues,
  checkBindings,
  type BindingCheck,
} from '@/core/templates/bindingCheck'
import { useTemplateStore } from './templateStore'

interface CheckedBindings {
  elements: MaybeRefOrGetter<readonly LabelElement[]>
  columns: MaybeRefOrGetter<readonly SheetColumn[]>
}

/**
 * Matches the elements with the sheet's columns, again whenever a binding or a column changes, and
 * lets elements of the template store follow a column that was found by name under another key.
 */
export function useBindingCheck({ elements, columns }: CheckedBindings) {
  const store = useTemplateStore()
  const result = shallowRef<BindingCheck>(checkBindings([], []))
  const issues = computed(() => bindingIssues(result.value, toValue(elements)))

  function recheck(): BindingCheck {
    result.value = checkBindings(toValue(elements), toValue(columns))
    store.followColumns(toValue(columns))
    return result.value
  }

  watch(
    () => {
      if (store.areBindingChecksHeld) return null
      // Elements that could not follow their column while the store was read-only do so after.
      return `${store.readOnly} ${bindingFingerprint(toValue(elements), toValue(columns))}`
    },
    (fingerprint) => {
      if (fingerprint !== null) recheck()
    },
    { immediate: true, flush: 'sync' },
  )

  return { result, issues, recheck }
}
