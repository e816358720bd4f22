/*
 * Decides what each mouse press, wheel turn and key on the canvas means. A press first closes the
 * inline editor, then becomes a pan, a new element, a frame, a drag or a mere change of the
 * selection, and a gesture that starts is handed to the runner, which follows the pointer until
 * the release. While one runs, further presses are ignored. Double clicks and keys open the
 * content of an element, either in the editor or at its source.
 */
import { onScopeDispose } from 'vue'
import { designer } from '@/config/designTokens'
import { isCreateTool } from '@/core/designerTools/tools'
import type { LabelElement } from '@/core/document/records'
import { isCodeElement } from '@/core/elements/isCodeElement'
import { hitTest } from '@/core/geometry/elementPicking'
import type { ResizeHandle } from '@/core/geometry/resizeHandle'
import { cssPxToMm } from '@/core/units'
import { MOUSE_MIDDLE, MOUSE_PRIMARY, MOUSE_SECONDARY } from '../mouseButtons'
import type { CanvasContext } from './canvasContext'
import { beginDrag, beginResize } from './gestures/elementGestures'
import { useGesture, type Gesture } from './gestures/gesture'
import { beginCreate, beginMarquee, beginPan } from './gestures/paperGestures'

/** Turns mouse, wheel and keys on the canvas into gestures, selections and views. */
export function useCanvasInput(
  canvas: CanvasContext,
  inspectSource: (element: LabelElement) => void,
) {
  const { store, elements, viewport, workspace, editing, multiSelect } = canvas
  const gesture = useGesture()
  const isSelectTool = () => viewport.tool.value === 'select' && !viewport.panMode.value
  const selectedElements = () => elements.value.filter(({ id }) => multiSelect.isSelected(id))

  window.addEventListener('blur', handleWindowBlur)
  onScopeDispose(() => window.removeEventListener('blur', handleWindowBlur))

  function elementAt(event: MouseEvent): LabelElement | null {
    // The tolerance is set in screen pixels and turned into millimetres at the present zoom, so a
    // thin element is as easy to hit when zoomed out.
    const toleranceMm = cssPxToMm(designer.selection.hitTolerancePx, viewport.zoom.value)
    return hitTest(elements.value, workspace.toPaperMm(event), toleranceMm)
  }

  function handleMouseDown(event: MouseEvent): void {
    // A second button pressed in mid-gesture must not replace the gesture that is running.
    if (gesture.kind.value) return
    editing.commitEditor()
    // The right button only selects, and the next line ends its press without a gesture.
    if (event.button === MOUSE_SECONDARY && isSelectTool()) select(elementAt(event))
    if (event.button !== MOUSE_PRIMARY && event.button !== MOUSE_MIDDLE) return
    event.preventDefault()
    const started = gestureFor(event)
    if (started) gesture.begin(started)
  }

  function gestureFor(press: MouseEvent): Gesture | null {
    if (press.button === MOUSE_MIDDLE || viewport.panMode.value) return beginPan(canvas, press)
    const tool = viewport.tool.value
    if (isCreateTool(tool)) return beginCreate(canvas, press, tool)
    const hit = elementAt(press)
    // This must come before the drag, which carries whatever is selected by then. With Shift the
    // selection is left alone, so a frame adds to it and a hit is toggled.
    if (!press.shiftKey) select(hit)
    if (!hit) return beginMarquee(canvas, press)
    if (!press.shiftKey) return beginDrag(canvas, press, selectedElements())
    multiSelect.toggle(hit.id)
    return null
  }

  /** One of several selected elements keeps the others selected. */
  function select(hit: LabelElement | null): void {
    if (!hit || !multiSelect.isSelected(hit.id)) store.setSelection(hit ? [hit.id] : [])
  }

  /** Any other press goes on to the workspace, as if there were no handle. */
  function handleHandleMouseDown(event: MouseEvent, handle: ResizeHandle): void {
    // With none or several selected there is no element to resize, and the press passes through
    // untouched.
    const element = onlySelected()
    if (gesture.kind.value || event.button !== MOUSE_PRIMARY || !element) return
    event.preventDefault()
    event.stopPropagation()
    gesture.begin(beginResize(canvas, event, element, handle))
  }

  function onlySelected(): LabelElement | undefined {
    return store.selectedIds.length === 1 ? selectedElements()[0] : undefined
  }

  function handleDoubleClick(event: MouseEvent): void {
    const hit = isSelectTool() ? elementAt(event) : null
    if (!hit) return
    // Does nothing when no gesture is running; otherwise the open editor would compete with a
    // drag.
    gesture.discard()
    openContent(hit)
  }

  /**
   * Typing over a source would replace it, and what is typed in a locked template would be lost:
   * the panel has the source, and says that the template is locked.
   */
  function openContent(element: LabelElement): void {
    const { type, source } = element
    const isLocked = store.isTemplateLocked(store.activeTemplateId)
    if (type === 'text' && source.mode === 'static' && !isLocked) editing.beginEditing(element)
    else if (type === 'text' || type === 'field' || isCodeElement(element)) inspectSource(element)
  }

  function handleWheel(event: WheelEvent): void {
    const { deltaX, deltaY } = event
    // Browsers also report a pinch on a trackpad as a wheel turn with Ctrl.
    if (event.ctrlKey || event.metaKey) viewport.zoomByWheel(deltaY, workspace.localPoint(event))
    else if (event.shiftKey) viewport.panBy(-(deltaX || deltaY), 0)
    else viewport.panBy(-deltaX, -deltaY)
  }

  function handleKeyDown(event: KeyboardEvent): void {
    const kind = gesture.kind.value
    const opened = kind ? undefined : elementToOpen(event)
    // A pan and a frame are left out, since they have taken effect while moving and a discard
    // would take nothing back.
    if (event.key === 'Escape' && (kind === 'draw' || kind === 'move' || kind === 'resize')) {
      event.preventDefault()
      gesture.discard()
    } else if (opened) {
      event.preventDefault()
      openContent(opened)
    } else if (event.code === 'Space') {
      // Held down, it would otherwise scroll the window.
      event.preventDefault()
      // A held key repeats its event, and only the first one counts.
      if (!event.repeat) viewport.setSpaceHeld(true)
    }
  }

  /** The text whose content this key opens. */
  function elementToOpen(event: KeyboardEvent): LabelElement | undefined {
    const { key, repeat, ctrlKey, metaKey, altKey, shiftKey } = event
    const isPlain = !repeat && !ctrlKey && !metaKey && !altKey && !shiftKey
    // While the editor is open, Enter belongs to the text.
    if ((key !== 'F2' && key !== 'Enter') || !isPlain || editing.editingId.value) return undefined
    const element = onlySelected()
    return element?.type === 'text' ? element : undefined
  }

  function handleKeyUp({ code }: KeyboardEvent): void {
    if (code === 'Space') viewport.setSpaceHeld(false)
  }

  function handleWindowBlur(): void {
    // The window gets no keyup or mouseup for what is released elsewhere, so Space and the gesture
    // would otherwise stay on.
    viewport.setSpaceHeld(false)
    gesture.discard()
  }

  return {
    isSelectTool,
    onlySelected,
    gestureKind: gesture.kind,
    handleMouseDown,
    handleHandleMouseDown,
    handleDoubleClick,
    handleWheel,
    handleKeyDown,
    handleKeyUp,
  }
}
