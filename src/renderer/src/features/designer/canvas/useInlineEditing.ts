import { computed, ref, watch, type Ref } from 'vue'
import type { LabelElement } from '@/core/document/records'
import { useTemplateStore } from '@/stores/template/templateStore'
import { onFinishEdit } from '@/stores/ui/activityStore'
import { useUiStore } from '@/stores/ui/uiStore'

export type ElementCommand = 'copy' | 'cut' | 'duplicate'
export type InlineEditing = ReturnType<typeof useInlineEditing>

/** The text that the editor opens with. */
export function editedText({ source }: LabelElement): string {
  return source.mode === 'static' ? source.value : ''
}

/** Which text is open in the inline editor, and what becomes of what was typed there. */
export function useInlineEditing(
  elements: Readonly<Ref<readonly LabelElement[]>>,
  editor: Readonly<Ref<{ commit: () => void; typedText: () => string } | null>>,
  workspace: Readonly<Ref<HTMLElement | null>>,
) {
  const store = useTemplateStore()
  const ui = useUiStore()
  const editingId = ref<string | null>(null)
  const editingSelectAll = ref(false)
  const editedElement = computed(() => elements.value.find(({ id }) => id === editingId.value))
  const commitEditor = () => editor.value?.commit()
  /** What the element held before the beginning of the new text was handed over. */
  let textBefore: string | null = null

  // What was typed belongs to the project already: a save takes it along, and so does leaving the pane.
  // The keys behind a save are text too, and not tools or the element's end.
  onFinishEdit({
    isOpen: () => editingId.value !== null,
    finish: commitEditor,
    save: saveText,
    handOver,
  })
  watch(() => ui.mode, commitEditor, { flush: 'sync' })
  watch(editedElement, (element) => element || closeEditor())

  function beginEditing(element: LabelElement, { selectAll = false } = {}): void {
    if (element.type !== 'text' || !element.visible) return
    store.setSelection([element.id])
    editingSelectAll.value = selectAll
    editingId.value = element.id
  }

  function handleEditorCommit(text: string): void {
    const element = editedElement.value
    closeEditor()
    if (element) write(element, text)
  }

  function handleEditorCancel(): void {
    const element = editedElement.value
    const before = textBefore
    closeEditor()
    if (element && before !== null) write(element, before)
  }

  /** Writes the beginning of a text that the user goes on typing. */
  function handOver(): void {
    if (!editedElement.value || !editor.value) return
    textBefore ??= editedText(editedElement.value)
    write(editedElement.value, editor.value.typedText())
  }

  /** Escape drops only what is typed behind it. */
  function saveText(): void {
    handOver()
    textBefore = null
  }

  function write(element: LabelElement, text: string): void {
    if (text === editedText(element)) return
    store.updateElement(
      element.id,
      { source: { mode: 'static', value: text } },
      { mergeable: false },
    )
  }

  /** The keys stay with the designer, unless the focus is on its way to where the user clicked. */
  function closeEditor(): void {
    editingId.value = null
    textBefore = null
    if (workspace.value?.contains(document.activeElement)) {
      workspace.value.focus({ preventScroll: true })
    }
  }

  return {
    editingId: computed(() => editingId.value),
    editingSelectAll: computed(() => editingSelectAll.value),
    editedElement,
    beginEditing,
    commitEditor,
    handleEditorCommit,
    handleEditorCancel,
  }
}
