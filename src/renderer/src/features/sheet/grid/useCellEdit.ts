import { computed, shallowRef, type ShallowRef } from 'vue'
import { appConfig } from '@/config/appConfig'
import type { CellPosition } from '@/core/sheet/cellRange'
import type { SheetSelection } from '../selection/useSelection'
import { NEW_TEXT, toOneLine, type OneLineText } from './oneLineText'

/** Where the current cell goes after a commit. */
type EditDirection = 'up' | 'down' | 'left' | 'right' | 'none'

interface OpenEdit {
  /** Stays, wherever the current cell goes meanwhile. */
  readonly target: CellPosition
  /** The cell's text; null when typing replaces it. */
  readonly known: OneLineText | null
  readonly handedOver?: HandedOver
}

/** The beginning of a new text, which its cell holds already. */
interface HandedOver {
  readonly typed: string
  readonly written: string
  readonly before: string
}

interface EditHost {
  readonly selection: SheetSelection
  /** Null: there is no cell to type into. */
  readonly mayEdit: (cell: CellPosition | null) => boolean
  readonly cellText: (row: number, col: number) => string
  readonly write: (cell: CellPosition, text: string) => void
  readonly truncated: (limit: number) => void
  readonly changed: (isEditing: boolean) => void
  readonly revealCurrentCell: () => void
}

const MOVES: Record<EditDirection, ((selection: SheetSelection) => void) | null> = {
  up: ({ enterOn }) => enterOn(-1),
  down: ({ enterOn }) => enterOn(1),
  left: ({ tabOn }) => tabOn(-1),
  right: ({ tabOn }) => tabOn(1),
  none: null,
}

/** Editing cells in a text field that keeps the keyboard also between two edits. */
export function useCellEdit(field: Readonly<ShallowRef<HTMLInputElement | null>>, host: EditHost) {
  const edit = shallowRef<OpenEdit | null>(null)
  let isRefused = false
  let isTakenBack = false

  /** Goes on with the cell's text. */
  function begin(): void {
    const target = openTarget()
    if (!target) return
    const known = toOneLine(host.cellText(target.row, target.col))
    show(known.shown)
    open(target, known)
    // To the end of a long text, where the caret is.
    if (field.value) field.value.scrollLeft = field.value.scrollWidth
  }

  /** Text that arrives between two edits replaces that of the current cell. */
  function onInput({ inputType }: InputEvent): void {
    isTakenBack = inputType === 'historyUndo' && !field.value?.value
    if (edit.value) return
    const target = isRefused ? null : openTarget()
    if (target) return open(target, null)
    show('')
    // To its end: the last digits of a number are another number.
    isRefused = true
  }

  /** The next one is another text. */
  function endText(): void {
    isRefused = false
  }

  function openTarget(): CellPosition | null {
    const { selection } = host
    const cell = selection.currentCell.value
    if (!host.mayEdit(cell) || !cell) return null
    selection.selectCell(cell.row, cell.col)
    // The user may have scrolled on and would type out of sight.
    host.revealCurrentCell()
    return cell
  }

  function open(target: CellPosition, known: OpenEdit['known']): void {
    edit.value = { target, known }
    host.changed(true)
  }

  /** As the browser's own typing, so that its undo takes it back. */
  function breakLine(): void {
    const { sign } = edit.value?.known ?? NEW_TEXT
    document.execCommand('insertText', false, sign)
  }

  function show(text: string): void {
    if (field.value) field.value.value = text
  }

  function commit(direction: EditDirection): void {
    if (!edit.value || !field.value) return
    const ended = edit.value
    const typed = field.value.value
    close()
    if (isNew(ended, typed)) write(ended, typed)
    const move = MOVES[direction]
    if (move) {
      move(host.selection)
      host.revealCurrentCell()
    }
  }

  /** Writes the beginning of a text that the user goes on typing. */
  function handOver(): void {
    if (!edit.value || !field.value || !isNew(edit.value, field.value.value)) return
    const typed = field.value.value
    const before = textBefore(edit.value)
    const written = write(edit.value, typed)
    // The sheet may have refused it for the moment.
    if (textOf(edit.value) !== written) return
    edit.value = { ...edit.value, handedOver: { typed, written, before } }
  }

  const textOf = ({ target }: OpenEdit) => host.cellText(target.row, target.col)

  function textBefore(ongoing: OpenEdit): string {
    const text = textOf(ongoing)
    return text === ongoing.handedOver?.written ? ongoing.handedOver.before : text
  }

  /** What was only looked at may have changed meanwhile: a print clears the quantities it used up. */
  function isNew({ known, handedOver }: OpenEdit, typed: string): boolean {
    return typed !== (handedOver?.typed ?? known?.shown)
  }

  /** A new text that was undone to its beginning has replaced nothing. */
  function write(ended: OpenEdit, typed: string): string {
    const { target, known } = ended
    const restored = (known ?? NEW_TEXT).restore(typed)
    const text = isTakenBack ? textBefore(ended) : withinLimit(restored)
    host.write(target, text)
    return text
  }

  function withinLimit(text: string): string {
    const limit = appConfig.cellTextMaxLength
    if (text.length > limit) host.truncated(limit)
    return text.slice(0, limit)
  }

  /** The cell's text stays as it was. */
  function cancel(): void {
    const dropped = edit.value
    close()
    if (dropped?.handedOver) host.write(dropped.target, textBefore(dropped))
  }

  /** Drops what was typed. */
  function close(): void {
    if (!edit.value) return
    edit.value = null
    show('')
    host.changed(false)
  }

  /** Gives the keyboard to the cells, which ends an open edit like a step to another control. */
  function focus(): void {
    endText()
    if (edit.value) {
      field.value?.blur()
      // Behind another window the browser tells nobody of that.
      commit('none')
    }
    field.value?.focus({ preventScroll: true })
  }

  return {
    target: computed(() => edit.value?.target ?? null),
    replacesText: () => edit.value?.known === null,
    begin,
    onInput,
    breakLine,
    endText,
    commit,
    cancel,
    handOver,
    close,
    focus,
  }
}
