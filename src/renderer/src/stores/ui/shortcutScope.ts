import { isTypingTarget } from '@/core/typingTarget'
import type { UpperPaneMode } from './upperPane'

/** Whose keys these are. Whatever is neither a field nor the design pane belongs to the sheet. */
export type ShortcutScope = 'input' | 'designer' | 'sheet'

export function resolveShortcutScope(
  target: EventTarget | null,
  focused: Element | null,
  mode: UpperPaneMode,
  upperPane: Element | null,
): ShortcutScope {
  if (isTypingTarget(target) || isTypingTarget(focused)) return 'input'
  const isInPane = focused !== null && (upperPane?.contains(focused) ?? false)
  return mode === 'design' && isInPane ? 'designer' : 'sheet'
}
