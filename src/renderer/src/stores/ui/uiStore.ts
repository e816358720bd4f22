import { defineStore } from 'pinia'
import { computed, ref, shallowRef } from 'vue'
import type { CanvasView } from '@/core/geometry/canvasView'
import type { MmSize } from '@/core/geometry/mmRect'
import { projectRef } from '../project/projectLife'
import { resolveShortcutScope } from './shortcutScope'
import { upperPane } from './upperPane'

/** The line below the design pane. */
interface DesignerStatus {
  main: string
  preview: string
  snap: string
}

export const DESIGNER_TABS = ['properties', 'dataSource', 'layers'] as const

/** What the parts of a window share about where the user works. */
export const useUiStore = defineStore('ui', () => {
  const pane = upperPane()
  const paneElement = shallowRef<HTMLElement | null>(null)
  const templateResizeRequest = ref(0)

  const scopeOf = (target: EventTarget | null) =>
    resolveShortcutScope(target, document.activeElement, pane.mode.value, paneElement.value)

  return {
    ...pane,
    /** Store index of the row with the grid's current cell; null on the column names. */
    sheetCurrentRow: ref<number | null>(null),
    /** The design pane shows that row instead of placeholders. */
    designerRealData: ref(false),
    /** What the panel beside the label shows of the selected elements. */
    designerTab: ref<(typeof DESIGNER_TABS)[number]>('properties'),
    /** What the design pane showed of which paper when it was left. */
    designerView: projectRef<{ view: CanvasView; paper: MmSize } | null>(null),
    designerStatus: ref<DesignerStatus>({ main: '', preview: '', snap: '' }),
    /** Counts the requests for the template resize dialog. */
    templateResizeRequest: computed(() => templateResizeRequest.value),

    requestTemplateResize(): void {
      templateResizeRequest.value++
    },
    registerUpperPane(element: HTMLElement | null): void {
      paneElement.value = element
    },
    shortcutScope: (event: KeyboardEvent) => scopeOf(event.target),
    /** The menu bar never takes the focus: this is where the user was when a menu opened. */
    currentMenuScope: () => scopeOf(document.activeElement),
  }
})
