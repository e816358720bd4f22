import { describe, expect, it } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { nextTick } from 'vue'
import type { LabelElement } from '@/core/document/records'
import { byRole } from '@/testing/mountComponent'
import { elementOf, PASSWORD_LOCK } from './testing/elements'
import { at, beside, centreOf, count, mouse, openDesigner } from './testing/openDesigner'

const text = elementOf('text', 'text', [10, 10, 20, 10])
const box = elementOf('box', 'rect', [60, 50, 10, 10])
const line = elementOf('line', 'line', [10, 70, 30, 0.2])

const currentTool = () =>
  document.querySelector<HTMLElement>('[data-tool][aria-pressed="true"]')?.dataset.tool

it('shows the label as it was left for the print controls', async () => {
  const { ui } = await openDesigner([text])
  await userEvent.click(byRole('zoom-in'))
  await mouse.drag(at(50, 40), beside(at(50, 40), 30, 20), { button: 'middle' })
  const place = at(50, 40)
  ui.setMode('control')
  await nextTick()
  ui.setMode('design')
  await expect.poll(() => at(50, 40)).toEqual(place)
})

describe('keys', () => {
  it('nudges by three sizes of step, one undo step for each press however long', async () => {
    const { boxes, undoSteps } = await openDesigner([text])
    await mouse.click(at(15, 15))
    await userEvent.keyboard('{ArrowRight>3/}{ArrowRight}{Shift>}{ArrowUp}')
    await userEvent.keyboard('{Alt>}{ArrowDown}{/Alt}{/Shift}')
    expect([boxes(), undoSteps()]).toEqual([[[10.4, 9.01, 20, 10]], 4])
  })

  it.each([
    { keys: '[BracketRight]', order: ['box', 'text', 'line'] },
    { keys: '{Shift>}[BracketRight]{/Shift}', order: ['box', 'line', 'text'] },
    { keys: '[BracketRight][BracketRight][BracketLeft]', order: ['box', 'text', 'line'] },
    { keys: 'xz', order: ['text', 'box', 'line'] },
    { keys: 'xz{Shift>}z{/Shift}', order: ['box', 'line'] },
    { keys: 'axzy', order: [] },
  ])('answers Ctrl with $keys', async ({ keys, order }) => {
    const { stored } = await openDesigner([text, box, line])
    await mouse.click(at(15, 15))
    await userEvent.keyboard(`{Control>}${keys}{/Control}`)
    expect(stored().map(({ id }) => id)).toEqual(order)
  })

  it('aligns a text with Ctrl+Shift+R, which chooses no tool', async () => {
    const { stored } = await openDesigner([text])
    await mouse.click(at(15, 15))
    await userEvent.keyboard('{Control>}{Shift>}[KeyR]{/Shift}{/Control}')
    expect([stored()[0]?.text?.align, currentTool()]).toEqual(['right', 'select'])
  })

  it('leaves the keys to a list that has the focus', async () => {
    const { stored } = await openDesigner([text])
    await mouse.click(at(15, 15))
    await userEvent.click(byRole('zoom-list'))
    await userEvent.keyboard('{Delete}r')
    expect([stored().length, currentTool()]).toEqual([1, 'select'])
  })

  it('has the keys back once something was chosen in a list', async () => {
    const { stored } = await openDesigner([text])
    await mouse.click(at(15, 15))
    await userEvent.click(byRole('zoom-list'))
    await page.getByText('150%').click()
    await expect.poll(() => document.activeElement).toBe(byRole('designer-pane'))
    await userEvent.keyboard('{Delete}')
    expect(stored()).toEqual([])
  })

  it.each([
    ['box', () => page.getByRole('checkbox', { name: '必填' })],
    ['label', () => page.getByText('必填', { exact: true })],
  ])('has the keys back after a click on the %s of a checkbox', async (_, part) => {
    const { stored } = await openDesigner([text])
    await mouse.click(at(15, 15))
    await part().click()
    expect(stored()[0]).toMatchObject({ required: true })
    await userEvent.keyboard('{Delete}')
    expect(stored()).toEqual([])
  })

  it('leaves Space and Enter to a button that the keyboard has reached, not to a clicked one', async () => {
    await openDesigner([text])
    await mouse.click(at(15, 15))
    const toggle = byRole('snap-toggle')
    toggle.focus()
    await userEvent.keyboard('{Tab}{Shift>}{Tab}{/Shift} ')
    expect([toggle.ariaPressed, count('text-editor')]).toEqual(['false', 0])
    await userEvent.keyboard('{Enter}')
    expect([toggle.ariaPressed, count('text-editor')]).toEqual(['true', 0])
    await userEvent.click(toggle)
    await userEvent.keyboard(' {Enter}')
    expect([toggle.ariaPressed, count('text-editor')]).toEqual(['false', 1])
  })

  it('leaves Space alone to a tick that the keyboard has reached', async () => {
    const { stored } = await openDesigner([text])
    await mouse.click(at(15, 15))
    await page.getByRole('checkbox', { name: '必填' }).element().focus()
    await userEvent.keyboard('{Tab}{Shift>}{Tab}{/Shift} ')
    expect(stored()[0]).toMatchObject({ required: true })
    await userEvent.keyboard('{Control>}z{/Control}')
    expect(stored()).toEqual([text])
  })

  it('keeps the keys when a button turns grey under the click', async () => {
    const { stored } = await openDesigner([text])
    await mouse.click(at(15, 15))
    for (const _tier of [0.75, 0.5, 0.25]) await userEvent.click(byRole('zoom-out'))
    await userEvent.keyboard('{Delete}')
    expect(stored()).toEqual([])
  })

  it('keeps the keys when Delete takes the focused layer away', async () => {
    await openDesigner([text])
    await page.getByRole('tab', { name: '图层' }).click()
    await page.getByRole('button', { name: text.name }).click()
    await userEvent.keyboard('{Delete}')
    expect(document.activeElement).toBe(byRole('designer-pane'))
  })

  it('never selects what only a newer version can show', async () => {
    const unknown = { id: 'table', type: 'table' } as unknown as LabelElement
    const { stored } = await openDesigner([unknown, text])
    await userEvent.keyboard('{Control>}a{/Control}{Delete}')
    expect(stored().map(({ id }) => id)).toEqual(['table'])
  })
})

describe('the context menu', () => {
  const choosable = () =>
    [...document.querySelectorAll<HTMLElement>('[data-action]:enabled')]
      .filter((entry) => entry.role === 'menuitem')
      .map(({ dataset }) => dataset.action)

  it('works on the element under the pointer', async () => {
    const { boxes } = await openDesigner([text, box])
    await mouse.click(at(65, 55), { button: 'right' })
    await page.getByText('原位复制').click()
    expect([boxes().at(-1), document.activeElement]).toEqual([
      [62, 52, 10, 10],
      byRole('designer-pane'),
    ])
  })

  it.each([
    { name: 'a ruler', point: () => centreOf('.ruler'), actions: [] },
    { name: 'empty paper', point: () => at(50, 30), actions: ['selectAll'] },
    { name: 'a locked element', point: () => at(15, 15), actions: ['copy', 'selectAll'] },
  ])('offers $actions over $name', async ({ point, actions }) => {
    const { store } = await openDesigner([text], { passwordLock: PASSWORD_LOCK })
    store.setSelection(['text'])
    await mouse.click(point(), { button: 'right' })
    expect(choosable()).toEqual(actions)
  })
})

describe('the toolbox', () => {
  const button = () => centreOf('[data-tool="rect"]')

  it.each([
    { wayPx: 4, tool: 'rect' },
    { wayPx: 5, tool: 'select' },
  ])('has the tool $tool after a press that moved $wayPx pixels', async ({ wayPx, tool }) => {
    const { stored } = await openDesigner([])
    await mouse.drag(button(), beside(button(), wayPx))
    expect([currentTool(), stored()]).toEqual([tool, []])
  })

  it('drops an element around the pointer, snapped, unless Escape comes first', async () => {
    const { boxes } = await openDesigner([])
    await mouse.press(button())
    for (const pointer of [beside(button(), 9), beside(at(0, 0), -99), at(20, 20)]) {
      await mouse.move(pointer)
      expect(centreOf('[data-role="drop-preview"]')).toEqual(pointer)
    }
    await userEvent.keyboard('{Escape}')
    await mouse.release(at(20, 20))
    await mouse.drag(button(), beside(at(50, 40), 1, 1))
    expect([boxes(), count('drop-preview')]).toEqual([[[40, 30, 20, 20]], 0])
  })

  it('places nothing over the edge of the paper', async () => {
    const { boxes } = await openDesigner([])
    await mouse.drag(button(), at(98, 2))
    await mouse.drag(button(), at(2, 78))
    await userEvent.keyboard('r')
    await mouse.click(at(90, 70))
    expect(boxes()).toEqual([
      [80, 0, 20, 20],
      [0, 60, 20, 20],
      [80, 60, 20, 20],
    ])
  })

  it('takes the first click after a drop', async () => {
    await openDesigner([])
    await mouse.drag(button(), at(50, 40))
    await mouse.click(centreOf('[data-tool="hand"]'))
    expect(currentTool()).toBe('hand')
  })

  it('adds variables one beside the other', async () => {
    const { stored, store } = await openDesigner([])
    for (const name of ['流水号', '日期', '组合文本', '日期', '日期', '流水号']) {
      await userEvent.click(byRole('variable-launcher'))
      await page.getByRole('menuitem', { name }).click()
    }
    expect(stored().map(({ x }) => x)).toEqual([4, 6, 8, 10, 12, 4])
    const serial = { mode: 'serial', start: 1, step: 1, padLength: 4, increment: 'piece' }
    expect(stored().at(-1)).toMatchObject({ id: store.selectedIds[0], width: 30, source: serial })
  })

  it('closes the menu of variables with Escape, and has its keys back', async () => {
    await openDesigner([])
    await userEvent.click(byRole('variable-launcher'))
    await userEvent.keyboard('{Escape}')
    expect(page.getByRole('menu').elements()).toEqual([])
    await userEvent.keyboard('h')
    expect(currentTool()).toBe('hand')
  })
})

it('moves the groups without room into "更多", and back', async () => {
  const { host } = await openDesigner([])
  const moved = () =>
    [...byRole('toolbar-more-menu').children].map((group) =>
      group.getAttribute('data-toolbar-group'),
    )
  const lastEdge = byRole('binding-check').getBoundingClientRect().right
  host.style.width = '350px'
  await expect.poll(moved, { timeout: 10_000 }).toEqual(['0', '1', '2', '3', '4', '5'])
  host.style.width = `${lastEdge}px`
  await expect.poll(moved, { timeout: 10_000 }).toEqual(['5'])

  await userEvent.keyboard('r')
  await userEvent.click(byRole('toolbar-more'))
  await expect.element(byRole('binding-check')).toBeVisible()
  await userEvent.keyboard('{Escape}')
  await expect.element(byRole('binding-check')).not.toBeVisible()
  expect(currentTool()).toBe('rect')

  host.style.width = '1200px'
  await expect.poll(moved, { timeout: 10_000 }).toEqual([])
  await expect.element(byRole('toolbar-more')).not.toBeVisible()
})

it('starts afresh after a visit to the other mode', async () => {
  const { ui, stored } = await openDesigner([text])
  await userEvent.keyboard('{Control>}ac{/Control}r')
  ui.setMode('control')
  await nextTick()
  expect(ui.designerStatus).toEqual({ main: '', preview: '', snap: '' })
  ui.setMode('design')
  await nextTick()
  await userEvent.keyboard('{Control>}v{/Control}')
  expect([stored().length, currentTool()]).toEqual([1, 'select'])
})
