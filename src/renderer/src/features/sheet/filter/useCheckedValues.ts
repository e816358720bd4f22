import { computed, ref, shallowRef } from 'vue'
import { matchUniqueValues, type UniqueValue } from '@/core/sheet/filterEngine'

/**
 * The values ticked in a filter panel. Without an applied filter all of them are; of one those that
 * cells still hold: what is not in the list cannot be unticked.
 */
export function useCheckedValues(
  values: readonly UniqueValue[],
  applied: ReadonlySet<string> | null,
) {
  const keyword = ref('')
  const checked = shallowRef(textsOf(values.filter(({ value }) => applied?.has(value) ?? true)))
  const candidates = computed(() => matchUniqueValues(values, keyword.value))

  /** What was searched for is what the user wants to see. */
  function search(text: string): void {
    keyword.value = text
    if (text.trim() !== '') checked.value = textsOf(candidates.value.matched)
  }

  function toggle(value: string): void {
    const next = new Set(checked.value)
    if (!next.delete(value)) next.add(value)
    checked.value = next
  }

  return {
    keyword: computed(() => keyword.value),
    checked: computed(() => checked.value),
    candidates,
    search,
    toggle,
    checkAll: () => (checked.value = textsOf(values)),
    uncheckAll: () => (checked.value = new Set()),
  }
}

function textsOf(values: readonly UniqueValue[]): ReadonlySet<string> {
  return new Set(values.map(({ value }) => value))
}
