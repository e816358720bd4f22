/*
 * Maps key presses to designer tools and text alignments, and makes the labels that show those
 * keys. The lookups and the labels read the same two tables, so a changed key changes both. R and
 * L stand in both tables: tools need a press without modifiers, alignments one with Shift and Ctrl
 * or Meta, so no press can match both.
 */
import { scene } from '@/config/scene'
import { isCreateTool, TOOL_ORDER, type DesignerTool } from './tools'

/** Places on the keyboard, whatever letter a layout prints there. */
const TOOL_SHORTCUTS: Readonly<Record<DesignerTool, string>> = {
  select: 'KeyV',
  hand: 'KeyH',
  text: 'KeyT',
  field: 'KeyF',
  barcode: 'KeyB',
  qrcode: 'KeyQ',
  rect: 'KeyR',
  line: 'KeyL',
}

/** These are pressed with Ctrl and Shift. */
const TEXT_ALIGN_SHORTCUTS = { left: 'KeyL', center: 'KeyE', right: 'KeyR' } as const
export type TextAlignAction = keyof typeof TEXT_ALIGN_SHORTCUTS

export const TEXT_ALIGN_ACTIONS = ['left', 'center', 'right'] as const
const KEY_CODE_PREFIX = 'Key'

/**
 * A KeyboardEvent fits, and so does a plain object with these fields.
 */
export type KeyPress = Pick<
  KeyboardEvent,
  'key' | 'code' | 'ctrlKey' | 'metaKey' | 'altKey' | 'shiftKey'
>

/** The tool that a key press chooses; Escape gives up a create tool. */
export function toolForShortcut(press: KeyPress, current: DesignerTool): DesignerTool | null {
  // Leaves combinations such as Ctrl+V to others.
  if (press.ctrlKey || press.metaKey || press.altKey || press.shiftKey) return null
  // Null with select or hand, where there is nothing to give up.
  if (press.key === 'Escape') return isCreateTool(current) ? 'select' : null
  return TOOL_ORDER.find((tool) => TOOL_SHORTCUTS[tool] === press.code) ?? null
}

export function textAlignForShortcut(press: KeyPress): TextAlignAction | null {
  // Either Ctrl or Meta will do, but Shift is required and Alt rules the press out.
  if (!(press.ctrlKey || press.metaKey) || !press.shiftKey || press.altKey) return null
  return TEXT_ALIGN_ACTIONS.find((action) => TEXT_ALIGN_SHORTCUTS[action] === press.code) ?? null
}

function shortcutLabel(tool: DesignerTool): string {
  return letterOf(TOOL_SHORTCUTS[tool])
}

export function toolTip(tool: DesignerTool): string {
  return scene.designer.toolTip(scene.designer.tools[tool], shortcutLabel(tool))
}

export function textAlignShortcutLabel(action: TextAlignAction): string {
  return scene.designer.textAlign.shortcut(letterOf(TEXT_ALIGN_SHORTCUTS[action]))
}

/**
 * "KeyV" becomes "V".
 */
function letterOf(keyCode: string): string {
  return keyCode.replace(KEY_CODE_PREFIX, '')
}
