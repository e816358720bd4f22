import { appConfig } from '@/config/appConfig'
import { isTypingTarget } from '@/core/typingTarget'
import { useTemplateStore } from '@/stores/template/templateStore'

const DIRECTIONS = new Map([
  ['ArrowUp', { name: 'up', x: 0, y: -1 }],
  ['ArrowDown', { name: 'down', x: 0, y: 1 }],
  ['ArrowLeft', { name: 'left', x: -1, y: 0 }],
  ['ArrowRight', { name: 'right', x: 1, y: 0 }],
])

/** Moves the selection with the arrow keys. A key that is held down makes one undo step. */
export function useNudge() {
  const store = useTemplateStore()
  let gestureNumber = 0

  /** True when the selection moved. */
  function handleKeyDown(event: KeyboardEvent): boolean {
    const direction = DIRECTIONS.get(event.key)
    if (!direction || isTypingTarget(event.target) || store.selectedIds.length === 0) return false
    if (!event.repeat) gestureNumber++

    const stepMm = stepFor(event)
    const ids = store.selectedIds.toSorted()
    const mergeKey = `nudge:${gestureNumber}:${direction.name}:${ids.join(',')}`
    const [x, y] = [direction.x * stepMm, direction.y * stepMm]
    const hasMoved = store.moveElements(ids, x, y, mergeKey, { isRepeated: event.repeat })
    if (hasMoved) event.preventDefault()
    return hasMoved
  }

  return { handleKeyDown }
}

function stepFor({ altKey, shiftKey }: KeyboardEvent): number {
  if (altKey) return appConfig.designerNudgeAltStepMm
  return shiftKey ? appConfig.designerNudgeShiftStepMm : appConfig.designerNudgeStepMm
}
