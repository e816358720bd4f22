import type { Ref } from 'vue'
import type { LabelElement } from '@/core/document/records'
import type { useTemplateStore } from '@/stores/template/templateStore'
import type { useDesignerTool } from '../commands/useDesignerTool'
import type { useMultiSelect } from '../commands/useMultiSelect'
import type { CanvasViewport } from '../viewport/useCanvasViewport'
import type { GesturePreviews } from './gestures/gesture'
import type { InlineEditing } from './useInlineEditing'
import type { Snapping } from './useSnapping'
import type { Workspace } from './useWorkspace'

/** What pointer, keys and drops of one canvas work on. */
export interface CanvasContext {
  readonly store: ReturnType<typeof useTemplateStore>
  /** The active template's elements, as stored; those of unknown kinds are left out. */
  readonly elements: Readonly<Ref<readonly LabelElement[]>>
  readonly viewport: CanvasViewport
  readonly workspace: Workspace
  readonly previews: GesturePreviews
  readonly snapping: Snapping
  readonly editing: InlineEditing
  readonly designerTool: ReturnType<typeof useDesignerTool>
  readonly multiSelect: ReturnType<typeof useMultiSelect>
}
