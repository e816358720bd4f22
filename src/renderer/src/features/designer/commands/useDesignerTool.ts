/*
 * Handles the choice of a tool by key and the creation of elements with it. The current tool lives
 * in the viewport and is only passed through, while new elements go into the template store.
 * Creating runs in a fixed order: settle the type and rectangle, add the element, select it, then
 * return to the select tool unless told otherwise.
 */
import { computed } from 'vue'
import { scene } from '@/config/scene'
import { toolForShortcut } from '@/core/designerTools/toolShortcuts'
import {
  defaultQrcodeBinding,
  effectiveCreateType,
  isCreateTool,
  type CreateTool,
} from '@/core/designerTools/tools'
import type { SourceInit } from '@/core/elements/elementStyles'
import { resolveCreateRect } from '@/core/geometry/createRect'
import type { MmPoint, MmSize } from '@/core/geometry/mmRect'
import { isTypingTarget } from '@/core/typingTarget'
import { useSheetStore } from '@/stores/sheet/sheetStore'
import { useTemplateStore } from '@/stores/template/templateStore'
import type { CanvasViewport } from '../viewport/useCanvasViewport'

/** The tool in the user's hand, and the elements that it makes. */
export function useDesignerTool({ tool, setTool }: CanvasViewport) {
  const store = useTemplateStore()
  const sheet = useSheetStore()

  /** True when the key chose a tool. */
  function handleShortcut(event: KeyboardEvent): boolean {
    // A held key must not switch tools over and over, and letters typed into a field are text.
    if (event.repeat || isTypingTarget(event.target)) return false
    const next = toolForShortcut(event, tool.value)
    if (next) setTool(next)
    return next !== null
  }

  /** The id of the new element, which is then selected; null when the template takes none. */
  function createElement(
    requested: CreateTool,
    start: MmPoint,
    end: MmPoint,
    { paper, keepTool = false }: { paper: MmSize; keepTool?: boolean },
  ): string | null {
    if (!store.activeTemplate) return null
    // The requested tool may stand for another type, depending on the active barcode format, so
    // everything below uses the settled type.
    const type = effectiveCreateType(requested, store.activeBarcodeFormat)
    const { x, y, width, height } = resolveCreateRect(type, start, end, paper)
    const isAdded = store.addElement(type, x, y, { width, height, ...firstContent(type) })
    // Read after adding, and relies on the store appending new elements at the end.
    const created = store.activeTemplate.elements.at(-1)
    if (!isAdded || !created) return null
    store.setSelection([created.id])
    // With keepTool the user can go on to create the next element at once.
    if (!keepTool) setTool('select')
    return created.id
  }

  // Texts and barcodes start with a configured value, a QR code with a column of the current
  // sheet; other types get no content.
  function firstContent(type: CreateTool): SourceInit {
    if (type === 'text') return { value: scene.designer.defaultTextValue }
    if (type === 'barcode') return { value: scene.designer.barcode.defaultValue }
    if (type !== 'qrcode') return {}
    return {
      columnBinding: defaultQrcodeBinding(sheet.printConfig.barcodeColumnKey, sheet.columns),
    }
  }

  const creating = computed(() => isCreateTool(tool.value))
  return { tool, creating, setTool, handleShortcut, createElement }
}
