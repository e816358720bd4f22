import { computed, onScopeDispose, readonly, ref, shallowRef, toRaw } from 'vue'
import { appConfig } from '@/config/appConfig'
import { scene } from '@/config/scene'
import type { RowCells } from '@/core/sheet/filterEngine'
import { findMatches, isMatch } from '@/core/sheet/searchMatches'

export type SheetSearch = ReturnType<typeof useSearch>

interface SearchSource {
  /** A new list whenever rows came, went or moved. */
  readonly rows: () => readonly RowCells[]
  readonly headerTexts: () => readonly string[]
  readonly qtyColumnIndex: () => number | null
}

/** What the grid does for a search. Rows are store indexes, -1 for the column names. */
interface SearchBinding {
  /** Answers whether the row had to be shown although a filter hides it. */
  readonly jump: (rowIndex: number, colIndex: number) => boolean
  readonly clearReveal: () => void
}

const NO_POSITION = -1

/** Finds rows by a text and steps to their quantity, so that it can be typed at once. */
export function useSearch(source: SearchSource) {
  const keyword = ref('')
  /** Trails the keyword, so that fast typing searches a large sheet only once. */
  const appliedKeyword = ref('')
  const position = ref(NO_POSITION)
  const hints = shallowRef<readonly string[]>([])
  const closeListeners = new Set<() => void>()
  let binding: SearchBinding | null = null
  let timer: ReturnType<typeof setTimeout> | undefined

  // A column that only gets wider is a new column, but no reason to search again.
  const headerTexts = computed<readonly string[]>((known) => {
    const texts = source.headerTexts()
    return known && hasSameTexts(known, texts) ? known : texts
  })
  // Watching each of a hundred thousand cells would cost more than the search.
  const matches = computed(() =>
    findMatches(appliedKeyword.value, headerTexts.value, toRaw(source.rows())),
  )
  const matchedRowCount = computed(() => matches.value.rows.length)
  const counterText = computed(() => {
    const count = matchedRowCount.value
    if (appliedKeyword.value === '') return ''
    if (count === 0) return scene.search.notFound
    const isOnMatch = position.value !== NO_POSITION && position.value < count
    return isOnMatch ? scene.search.counter(position.value + 1, count) : scene.search.total(count)
  })

  function setKeyword(text: string): void {
    keyword.value = text
    clearTimeout(timer)
    if (text === '') apply()
    else timer = setTimeout(apply, appConfig.searchDebounceMs)
  }

  function apply(): void {
    clearTimeout(timer)
    if (appliedKeyword.value === keyword.value) return
    appliedKeyword.value = keyword.value
    position.value = NO_POSITION
    hints.value = []
    if (appliedKeyword.value === '') binding?.clearReveal()
  }

  function next(): void {
    apply()
    moveTo((position.value + 1) % matchedRowCount.value)
  }

  function previous(): void {
    apply()
    // Changed rows may have left fewer matches than there were.
    const from = Math.min(position.value, matchedRowCount.value)
    moveTo(from > 0 ? from - 1 : matchedRowCount.value - 1)
  }

  function moveTo(target: number): void {
    const rowIndex = matches.value.rows[target]
    if (rowIndex === undefined || !binding) return
    position.value = target
    const qtyColumnIndex = source.qtyColumnIndex() ?? -1
    const wasHidden = binding.jump(rowIndex, Math.max(0, qtyColumnIndex))
    hints.value = [
      ...(qtyColumnIndex < 0 ? [scene.search.noQtyColumn] : []),
      ...(wasHidden ? [scene.search.revealedHiddenRow] : []),
    ]
  }

  function close(): void {
    clearTimeout(timer)
    keyword.value = ''
    appliedKeyword.value = ''
    position.value = NO_POSITION
    hints.value = []
    binding?.clearReveal()
    for (const listener of closeListeners) listener()
  }

  /** Answers how to unbind; a later binding stays. */
  function bind(grid: SearchBinding): () => void {
    binding = grid
    return () => {
      if (binding === grid) binding = null
    }
  }

  function onClose(listener: () => void): () => void {
    closeListeners.add(listener)
    return () => closeListeners.delete(listener)
  }

  onScopeDispose(() => clearTimeout(timer))

  return {
    keyword: readonly(keyword),
    active: computed(() => keyword.value !== '' || appliedKeyword.value !== ''),
    matchedRowCount,
    counterText,
    hints: computed(() => hints.value),
    setKeyword,
    next,
    previous,
    close,
    isHit: (rowIndex: number, colIndex: number) => isMatch(matches.value, rowIndex, colIndex),
    bind,
    onClose,
  }
}

function hasSameTexts(a: readonly string[], b: readonly string[]): boolean {
  return a.length === b.length && a.every((text, index) => text === b[index])
}
