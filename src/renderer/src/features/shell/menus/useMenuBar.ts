/*
 * Holds the state of the menu bar and the rules for moving through it. An open menu is an index
 * into `menus()`, a marked entry an index into its rows, and a flag says whether that second index
 * counts within the submenu of recent files instead. Pointer and keys change the same three
 * values, and each choice ends in `run`, which checks, closes and then reports the action to the
 * host.
 */
import { computed, ref } from 'vue'
import type { MenuAction } from '@/stores/commands/commandIds'
import type { BarItem, Menu } from './menuDefinition'

interface MenuBarHost {
  readonly menus: () => readonly Menu[]
  readonly recentFiles: () => readonly string[]
  readonly isDisabled: (action: MenuAction) => boolean
  /**
   * Called each time a menu is shown, also when moving from one open menu to the next.
   */
  readonly onOpened: () => void
  readonly onAction: (action: MenuAction, payload?: string) => void
}

export type MenuBarState = ReturnType<typeof useMenuBar>

/** Which menu is open and which entry is marked, for the pointer and the keys alike. */
export function useMenuBar({ menus, recentFiles, isDisabled, onOpened, onAction }: MenuBarHost) {
  const openIndex = ref<number | null>(null)
  /** Among the entries of the submenu while that is open, else among those of the menu. */
  const focusedRow = ref(0)
  const isRecentOpen = ref(false)

  // Separators are left out, so `focusedRow` counts rows and does not match positions in `items`.
  const rows = computed(() => {
    const items = openIndex.value === null ? [] : (menus()[openIndex.value]?.items ?? [])
    return items.filter((item) => item.kind !== 'separator')
  })
  // Only commands can be disabled; the entry for the recent files always counts as enabled.
  const isEnabled = (row: BarItem | undefined) => row?.kind !== 'command' || !isDisabled(row.action)

  function show(index: number): void {
    openIndex.value = index
    // The index must be set before this, since `rows` follows from it. If no row is enabled, -1
    // becomes 0 and the first is marked.
    focusRow(Math.max(0, rows.value.findIndex(isEnabled)))
    onOpened()
  }

  function close(): void {
    openIndex.value = null
    focusRow(0)
  }

  function openMenu(index: number): void {
    if (openIndex.value === index) close()
    else show(index)
  }

  function hoverMenu(index: number): void {
    if (openIndex.value !== null && openIndex.value !== index) show(index)
  }

  function switchMenu(delta: number): void {
    // With seven menus, one step left from the first gives wrap(-1, 7) = 6, the last.
    if (openIndex.value !== null) show(wrap(openIndex.value + delta, menus().length))
  }

  /** Chooses a row of the menu itself. */
  function focusRow(row: number): void {
    isRecentOpen.value = false
    focusedRow.value = row
  }

  function openRecent(): void {
    isRecentOpen.value = true
    focusedRow.value = 0
  }

  function closeRecent(): void {
    focusRow(rows.value.findIndex(({ kind }) => kind === 'recent'))
  }

  function move(delta: number): void {
    if (isRecentOpen.value) {
      // The extra row after the paths is the one that clears the list.
      focusedRow.value = wrap(focusedRow.value + delta, recentFiles().length + 1)
      return
    }
    const count = rows.value.length
    // Lists the rows in the order of travel, ending at the current one: with 8 rows, from row 6
    // going down, 7, 0, 1 up to 6. The first enabled one is taken, so greyed rows are skipped.
    const ahead = rows.value.map((_, step) => wrap(focusedRow.value + delta * (step + 1), count))
    focusedRow.value = ahead.find((row) => isEnabled(rows.value[row])) ?? focusedRow.value
  }

  function run(action: MenuAction, payload?: string): void {
    // A disabled action leaves the menu open and the mark in place.
    if (isDisabled(action)) return
    close()
    onAction(action, payload)
  }

  function runFocused(): void {
    if (isRecentOpen.value) {
      const path = recentFiles()[focusedRow.value]
      // An index past the last path yields undefined, which means the row that clears the list.
      return run(path === undefined ? 'clearRecentFiles' : 'openRecent', path)
    }
    const row = rows.value[focusedRow.value]
    if (row?.kind === 'recent') openRecent()
    else if (row) run(row.action)
  }

  function goRight(): void {
    if (isRecentOpen.value) return
    if (rows.value[focusedRow.value]?.kind === 'recent') openRecent()
    else switchMenu(1)
  }

  const openMenuKeys: Partial<Record<string, () => void>> = {
    Escape: close,
    ArrowDown: () => move(1),
    ArrowUp: () => move(-1),
    ArrowRight: goRight,
    // In the submenu, left only goes back to its parent entry; a second press changes the menu.
    ArrowLeft: () => (isRecentOpen.value ? closeRecent() : switchMenu(-1)),
    Enter: runFocused,
    ' ': runFocused,
  }

  function topButtonKey({ key, target }: KeyboardEvent): (() => void) | undefined {
    // While all menus are closed, only these keys count, and only on a button of the bar; others
    // pass through to the rest of the window.
    if (!['ArrowDown', 'Enter', ' '].includes(key) || !(target instanceof Element)) return
    const button = target.closest<HTMLElement>('[data-menu-index]')
    return button ? () => openMenu(Number(button.dataset.menuIndex)) : undefined
  }

  /** Answers whether the key was used. */
  function handleKeydown(event: KeyboardEvent): boolean {
    // Within a composition these keys choose among the input method's candidates.
    if (event.isComposing) return false
    // A key without an entry here is neither prevented nor reported as used, even while a menu is
    // open.
    const act = openIndex.value === null ? topButtonKey(event) : openMenuKeys[event.key]
    if (!act) return false
    event.preventDefault()
    act()
    return true
  }

  return {
    openIndex: computed(() => openIndex.value),
    focusedRow: computed(() => focusedRow.value),
    isRecentOpen: computed(() => isRecentOpen.value),
    rows,
    openMenu,
    hoverMenu,
    close,
    focusRow,
    focusRecent: (row: number) => (focusedRow.value = row),
    openRecent,
    closeRecent,
    run,
    handleKeydown,
  }
}

function wrap(index: number, count: number): number {
  // The remainder keeps the sign of the index in JavaScript, so adding the count once more brings
  // -1 into range.
  return ((index % count) + count) % count
}
