import { designerOperationTexts } from '@/config/designerOperationTexts'
import { scene } from '@/config/scene'
import type { PositionUpdate } from '@/core/geometry/alignment'
import { patchElements } from '@/core/templates/patchElements'
import { restack, type StackingMove } from '@/core/templates/stacking'
import { roundMm } from '@/core/units'
import type { TemplateDocument } from './templateDocument'

/** Where the elements of the active template lie, on the paper and above each other. */
export function placementActions({ activeTemplate, commit }: TemplateDocument) {
  function updateElementPositions(updates: readonly PositionUpdate[], label: string): boolean {
    const elementIds = new Set(activeTemplate.value?.elements.map(({ id }) => id))
    const present = updates.filter(({ id }) => elementIds.has(id))
    if (!present.every(({ x, y }) => Number.isFinite(x) && Number.isFinite(y))) {
      throw new RangeError(designerOperationTexts.finitePosition)
    }
    if (present.length === 0) return false
    const positions = new Map(present.map(({ id, x, y }) => [id, { x, y }]))
    return commit(label, (draft) => patchElements(draft, ({ id }) => positions.get(id)))
  }

  function moveElements(
    ids: readonly string[],
    deltaX: number,
    deltaY: number,
    mergeKey: string | null = null,
    { isRepeated = false } = {},
  ): boolean {
    if (ids.length === 0) return false
    if (!Number.isFinite(deltaX) || !Number.isFinite(deltaY)) {
      throw new RangeError('移动距离必须是有限数字')
    }
    return commit(
      scene.designer.properties,
      (draft) =>
        patchElements(draft, ({ id, x, y }) =>
          ids.includes(id) ? { x: roundMm(x + deltaX), y: roundMm(y + deltaY) } : undefined,
        ),
      { mergeKey, isRepeated },
    )
  }

  function reorder(id: string, move: StackingMove): boolean {
    return commit(scene.designer.layers, (draft) => {
      const template = draft.current()
      const elements = restack(template.elements, id, move)
      if (elements) draft.update(template.id, { elements })
    })
  }

  return { updateElementPositions, moveElements, reorder }
}
