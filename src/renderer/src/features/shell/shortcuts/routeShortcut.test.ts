import { describe, expect, it } from 'vitest'
import type { ShortcutScope } from '@/stores/ui/shortcutScope'
import { routeShortcutKeydown, type ShortcutActions } from './routeShortcut'

interface Situation {
  scope?: ShortcutScope
  isPrinterMode?: boolean
  isLeaving?: boolean
  isModalOpen?: boolean
}

/** "Ctrl+Shift+s" or "Ctrl+KeyP:π", where the key gives another character; "Held+Ctrl+s" repeats. */
function press(keys: string, situation: Situation = {}) {
  const parts = keys.split('+')
  const [code = '', character = code] = (parts.pop() ?? '').split(':')
  const done: string[] = []
  const event = {
    key: character,
    code,
    ctrlKey: parts.includes('Ctrl'),
    metaKey: parts.includes('Cmd'),
    altKey: parts.includes('Alt'),
    shiftKey: parts.includes('Shift'),
    repeat: parts.includes('Held'),
    preventDefault: () => done.push('prevented'),
  } as unknown as KeyboardEvent

  const note = (name: string) => () => void done.push(name)
  const actions: ShortcutActions = {
    menuKeydown: () => false,
    closeMenu: note('closeMenu'),
    modeControl: note('control'),
    modeDesign: note('design'),
    newProject: note('new'),
    openProject: note('open'),
    saveProject: note('save'),
    saveProjectAs: note('saveAs'),
    printPreview: note('preview'),
    find: note('find'),
    selectAllSheet: note('selectAll'),
    deleteSheetSelection: note('delete'),
    cancelSheetOperation: note('cancel'),
    refreshMiniPreview: note('refresh'),
    designerKeydown: note('designer'),
    designerKeyup: note('designerUp'),
    printerShortcutBlocked: (shortcut) => void done.push(`blocked ${shortcut}`),
  }
  routeShortcutKeydown(event, actions, {
    isModalOpen: situation.isModalOpen ?? false,
    shortcutScope: () => situation.scope ?? 'sheet',
    isLeaving: situation.isLeaving ?? false,
    undoSheet: note('undo'),
    redoSheet: note('redo'),
    isPrinterMode: situation.isPrinterMode ?? false,
  })
  return done.join(' ')
}

describe('everywhere, also in a field', () => {
  it.each([
    ['Ctrl+Digit1', 'prevented control'],
    ['Ctrl+Shift+Digit1:!', 'prevented control'],
    ['Ctrl+Numpad2:2', 'prevented design'],
    ['Ctrl+n', 'prevented new'],
    ['Ctrl+Shift+O', 'prevented open'],
    ['Cmd+s', 'prevented save'],
    ['Ctrl+Shift+S', 'prevented saveAs'],
    ['Ctrl+KeyP:п', 'prevented preview'],
    ['Ctrl+f', 'prevented find'],
    ['Held+Ctrl+o', 'prevented'],
    ['Ctrl+Alt+s', ''],
    ['Ctrl+z', ''],
    ['F5', ''],
    ['Delete', ''],
    ['Escape', ''],
  ])('%s: %s', (keys, done) => {
    expect(press(keys, { scope: 'input' })).toBe(done)
  })
})

describe('in the sheet', () => {
  it.each([
    ['Delete', 'prevented delete'],
    ['Ctrl+Delete', ''],
    ['Ctrl+z', 'prevented undo'],
    ['Held+Ctrl+z', 'prevented undo'],
    ['Ctrl+Alt+z', 'prevented undo'],
    ['Ctrl+Shift+Z', 'prevented redo'],
    ['Ctrl+y', 'prevented redo'],
    ['Ctrl+a', 'prevented selectAll'],
    ['Ctrl+c', ''],
    ['F5', 'prevented refresh'],
    ['Escape', 'closeMenu cancel'],
    ['x', ''],
  ])('%s: %s', (keys, done) => {
    expect(press(keys)).toBe(done)
  })
})

it.each([
  ['Delete', 'designer'],
  ['Ctrl+z', 'designer'],
  ['Escape', 'closeMenu designer'],
  ['F5', 'prevented refresh'],
])('in the design pane %s: %s', (keys, done) => {
  expect(press(keys, { scope: 'designer' })).toBe(done)
})

it.each([
  ['Ctrl+n', 'prevented blocked newProject'],
  ['Ctrl+o', 'prevented blocked openProject'],
  ['Ctrl+Shift+S', 'prevented blocked saveProjectAs'],
  ['Ctrl+Numpad2:2', 'prevented blocked modeDesign'],
  ['Ctrl+s', 'prevented save'],
  ['Ctrl+Digit1', 'prevented control'],
])('for a print operator %s: %s', (keys, done) => {
  expect(press(keys, { isPrinterMode: true })).toBe(done)
})

it.each([
  ['Delete', ''],
  ['Ctrl+z', ''],
  ['Ctrl+n', 'prevented'],
  ['Ctrl+Digit2', 'prevented'],
  ['Ctrl+s', 'prevented save'],
])('leaves what lies behind a dialog alone: %s', (keys, done) => {
  expect(press(keys, { isModalOpen: true })).toBe(done)
})

it('changes no project that gives way to another', () => {
  expect(press('Ctrl+z', { isLeaving: true })).toBe('')
})
