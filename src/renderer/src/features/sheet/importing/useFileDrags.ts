import { onBeforeUnmount, onMounted, ref } from 'vue'

/** Whether files are being dragged over the window, and whether they can be imported. */
type DragState = 'none' | 'valid' | 'invalid'

interface FileDrags {
  /** Another import, an edit or a dialog comes first: the window takes no files then. */
  isBlocked: () => boolean
  /** By the name, as far as it is known before the drop. */
  isImportable: (fileName: string) => boolean
  importFile: (file: File) => void
  /** Most drags name their files only with the drop. */
  refuseFiles: () => void
}

/** Files dropped anywhere on the window are imported. */
export function useFileDrags({ isBlocked, isImportable, importFile, refuseFiles }: FileDrags) {
  const dragState = ref<DragState>('none')
  /** Every element that the pointer crosses reports its own enter and leave. */
  let dragDepth = 0

  function onEnter(event: DragEvent): void {
    if (!carriesFiles(event) || isBlocked()) return
    // Whoever lets go as the pointer crosses a border drops on this event, and no other accepts that.
    event.preventDefault()
    dragDepth++
    dragState.value = judge(event)
  }

  function onOver(event: DragEvent): void {
    if (!carriesFiles(event) || isBlocked()) return
    event.preventDefault()
    if (dragDepth > 0) dragState.value = judge(event)
  }

  function onLeave(event: DragEvent): void {
    if (!carriesFiles(event) || dragDepth === 0) return
    dragDepth--
    if (dragDepth === 0) dragState.value = 'none'
  }

  function onDrop(event: DragEvent): void {
    if (!carriesFiles(event)) return
    event.preventDefault()
    const wasValid = dragState.value === 'valid'
    dragDepth = 0
    dragState.value = 'none'
    if (!wasValid || isBlocked()) return
    const file = [...(event.dataTransfer?.files ?? [])].find(({ name }) => isImportable(name))
    if (file) importFile(file)
    else refuseFiles()
  }

  function judge({ dataTransfer }: DragEvent): DragState {
    const files = [...(dataTransfer?.items ?? [])].map((item) => item.getAsFile())
    return files.every((file) => !file?.name || isImportable(file.name)) ? 'valid' : 'invalid'
  }

  // On the document: the window itself refuses whatever has not been taken by then.
  onMounted(() => {
    document.addEventListener('dragenter', onEnter)
    document.addEventListener('dragover', onOver)
    document.addEventListener('dragleave', onLeave)
    document.addEventListener('drop', onDrop)
  })
  onBeforeUnmount(() => {
    document.removeEventListener('dragenter', onEnter)
    document.removeEventListener('dragover', onOver)
    document.removeEventListener('dragleave', onLeave)
    document.removeEventListener('drop', onDrop)
  })

  return dragState
}

function carriesFiles({ dataTransfer }: DragEvent): boolean {
  return dataTransfer?.types.includes('Files') ?? false
}
