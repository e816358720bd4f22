import type { SheetSearch } from '../search/useSearch'
import type { SheetSelection } from '../selection/useSelection'

interface KeyHost {
  readonly search: SheetSearch
  readonly selection: SheetSelection
  readonly revealCurrentCell: () => void
  readonly selectFirstCell: () => void
  /** To the first or the last row; the current cell stays. */
  readonly scrollToEnd: (end: 'first' | 'last') => void
  readonly openContextMenu: () => void
  readonly beginEdit: () => void
}

type Action = () => void

const ARROWS: Readonly<Record<string, readonly [rows: number, columns: number]>> = {
  ArrowUp: [-1, 0],
  ArrowDown: [1, 0],
  ArrowLeft: [0, -1],
  ArrowRight: [0, 1],
}

/**
 * What a key does while no cell is edited. Null leaves it to the program's shortcuts, and characters
 * to the field that waits for them.
 */
export function gridKeyAction(event: KeyboardEvent, host: KeyHost): Action | null {
  const searchAction = searchActionOf(event, host.search)
  if (searchAction) return searchAction
  const move = moveOf(event, host.selection)
  if (move) {
    return () => {
      move()
      host.revealCurrentCell()
    }
  }
  return commandOf(event, host)
}

export function isContextMenuKey(event: KeyboardEvent): boolean {
  if (hasPrimary(event) || event.altKey) return false
  return event.key === 'ContextMenu' || (event.key === 'F10' && event.shiftKey)
}

function searchActionOf({ key, shiftKey }: KeyboardEvent, search: SheetSearch): Action | null {
  if (!search.active.value) return null
  if (key === 'Enter') return shiftKey ? search.previous : search.next
  return key === 'Escape' ? search.close : null
}

function moveOf(event: KeyboardEvent, selection: SheetSelection): Action | null {
  const { key, shiftKey, altKey } = event
  const step = shiftKey ? -1 : 1
  if (shiftKey && key === 'Home') return selection.extendToRowStart
  if (shiftKey && key === 'End') return selection.extendToRowEnd
  if (key === 'Enter') return () => selection.enterOn(step)
  if (key === 'Tab') return () => selection.tabOn(step)
  const arrow = ARROWS[key]
  if (!arrow || altKey) return null
  if (hasPrimary(event)) return () => selection.jumpFocus(...arrow, shiftKey)
  if (shiftKey) return () => selection.extendFocus(...arrow)
  return () => selection.moveFocus(...arrow, event.repeat)
}

function commandOf(event: KeyboardEvent, host: KeyHost): Action | null {
  const { key } = event
  if (key === 'Home') {
    return hasPrimary(event) ? host.selectFirstCell : () => host.scrollToEnd('first')
  }
  if (key === 'End') return () => host.scrollToEnd('last')
  if (isContextMenuKey(event)) return host.openContextMenu
  return key === 'F2' ? host.beginEdit : null
}

function hasPrimary({ ctrlKey, metaKey }: KeyboardEvent): boolean {
  return ctrlKey || metaKey
}
