import { computed, shallowRef } from 'vue'
import type { CellPosition } from '@/core/sheet/cellRange'
import type { SheetSelection } from '../selection/useSelection'

/** Where the current cell goes after a commit. */
export type EditDirection = 'up' | 'down' | 'left' | 'right' | 'none'

interface OpenEdit {
  /** Each edit gets an editor of its own. */
  readonly number: number
  /** Stays, wherever the current cell goes meanwhile. */
  readonly target: CellPosition
  readonly text: string
}

interface EditHost {
  readonly selection: SheetSelection
  readonly mayEdit: (cell: CellPosition) => boolean
  readonly cellText: (row: number, col: number) => string
  readonly write: (cell: CellPosition, text: string) => void
  readonly changed: (isEditing: boolean) => void
  readonly revealCurrentCell: () => void
  readonly takeFocusBack: () => void
}

const MOVES: Record<EditDirection, readonly [rows: number, columns: number] | null> = {
  up: [-1, 0],
  down: [1, 0],
  left: [0, -1],
  right: [0, 1],
  none: null,
}

export function useCellEdit(host: EditHost) {
  const edit = shallowRef<OpenEdit | null>(null)
  let editCount = 0

  /** A typed character replaces the cell's text. */
  function begin(typed?: string): void {
    const target = host.selection.currentCell.value
    if (!target || !host.mayEdit(target)) return
    host.selection.selectCell(target.row, target.col)
    // The user may have scrolled on and would type out of sight.
    host.revealCurrentCell()
    editCount++
    edit.value = {
      number: editCount,
      target,
      text: typed ?? host.cellText(target.row, target.col),
    }
    host.changed(true)
  }

  function commit(text: string, direction: EditDirection): void {
    const target = edit.value?.target
    if (!target) return
    close()
    host.write(target, text)
    const move = MOVES[direction]
    if (move) {
      host.selection.moveFocus(...move)
      host.revealCurrentCell()
    }
    host.takeFocusBack()
  }

  function cancel(): void {
    close()
    host.takeFocusBack()
  }

  /** Drops what was typed. */
  function close(): void {
    if (!edit.value) return
    edit.value = null
    host.changed(false)
  }

  return {
    edit: computed(() => edit.value),
    isEditing: computed(() => edit.value !== null),
    begin,
    commit,
    cancel,
    close,
  }
}
