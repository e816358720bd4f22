/*
 * Checks the keyboard shortcuts of the designer, the label that shows a tool's key, and the column
 * that a new QR Code is bound to. The shortcut cases go through `press`, which fills in a key
 * event with no modifier held unless the case names one.
 */
import { describe, expect, it } from 'vitest'
import { textAlignForShortcut, toolForShortcut, toolTip, type KeyPress } from './toolShortcuts'
import { defaultQrcodeBinding, type DesignerTool } from './tools'

/**
 * The key is a Cyrillic letter for everything but Escape, so a case passes only if the shortcut is
 * found by the key's place, `code`, and not by the letter it prints.
 */
const press = (code: string, held: Partial<KeyPress> = {}): KeyPress => ({
  key: code === 'Escape' ? code : 'ф',
  code,
  ctrlKey: false,
  metaKey: false,
  altKey: false,
  shiftKey: false,
  ...held,
})

describe('toolForShortcut', () => {
  // Each row gives the code, the modifiers held, the current tool and the tool expected, null
  // where the press chooses none.
  it.each<[string, Partial<KeyPress>, DesignerTool, DesignerTool | null]>([
    ['KeyQ', {}, 'select', 'qrcode'],
    ['KeyR', {}, 'select', 'rect'],
    ['KeyT', { shiftKey: true }, 'select', null],
    ['KeyV', { ctrlKey: true }, 'text', null],
    ['KeyX', {}, 'select', null],
    ['Escape', {}, 'line', 'select'],
    ['Escape', {}, 'hand', null],
  ])('%s with %o from %s gives %s', (code, held, current, tool) => {
    expect(toolForShortcut(press(code, held), current)).toBe(tool)
  })
})

it('aligns text with Ctrl and Shift only', () => {
  const both = { ctrlKey: true, shiftKey: true }
  // Meta counts as Ctrl, a missing Shift or an added Alt gives null.
  expect([
    textAlignForShortcut(press('KeyR', both)),
    textAlignForShortcut(press('KeyE', { metaKey: true, shiftKey: true })),
    textAlignForShortcut(press('KeyR', { ctrlKey: true })),
    textAlignForShortcut(press('KeyL', { ...both, altKey: true })),
  ]).toEqual(['right', 'center', null, null])
})

it('names a tool with its key', () => {
  expect(toolTip('select')).toBe('选择（V）')
})

it('binds a new QR Code to the barcode column, if the sheet has it', () => {
  // Column C is not in this list, so its binding comes out with empty texts.
  const columns = [{ key: 'B', name: '条码', width: 65, isBlank: false }]
  expect([defaultQrcodeBinding('B', columns), defaultQrcodeBinding('C', columns)]).toEqual([
    { columnKey: 'B', columnName: '条码' },
    { columnKey: '', columnName: '' },
  ])
})
