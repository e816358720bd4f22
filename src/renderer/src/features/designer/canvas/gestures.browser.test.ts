import { describe, expect, it } from 'vitest'
import { userEvent } from 'vitest/browser'
import { nextTick } from 'vue'
import { byRole } from '@/testing/mountComponent'
import { elementOf, PASSWORD_LOCK } from '../testing/elements'
import { at, beside, centreOf, count, mouse, openDesigner } from '../testing/openDesigner'

const first = elementOf('first', 'rect', [10, 10, 20, 10])
const second = elementOf('second', 'rect', [60, 50, 10, 10])
const near = (mm: number) => expect.closeTo(mm, 0)

describe('selecting', () => {
  it('takes the topmost element, and a line from 3 pixels away from all of its stroke', async () => {
    const line = elementOf('line', 'line', [10, 30, 30, 0.2])
    const thick = elementOf('thick', 'line', [70, 10, 0.2, 30], { shape: { strokeWidth: 4 } })
    const over = elementOf('over', 'text', [20, 12, 20, 5])
    const { store } = await openDesigner([first, over, line, thick])
    const selected = []
    const beyond = [beside(at(15, 30), 0, -2), at(15, 35), beside(at(74, 20), 2), at(76, 20)]
    for (const point of [at(25, 15), at(12, 15), ...beyond]) {
      await mouse.click(point)
      selected.push(store.selectedIds)
    }
    expect(selected).toEqual([['over'], ['first'], ['line'], [], ['thick'], []])
  })

  it('follows the marquee while it grows, and adds or drops with Shift', async () => {
    const { store, ui, undoSteps } = await openDesigner([first, second])
    await mouse.press(at(5, 5))
    await mouse.move(at(12, 12))
    expect([store.selectedIds, count('marquee')]).toEqual([['first'], 1])
    await mouse.release(at(12, 12))
    await mouse.drag(at(80, 70), at(65, 55), { key: 'Shift' })
    expect([ui.designerStatus.main, count('selection-frame')]).toEqual(['已选 2 个元素', 1])
    await mouse.drag(at(15, 15), at(40, 40), { key: 'Shift' })
    expect([store.selectedIds, undoSteps()]).toEqual([['second'], 0])
  })
})

describe('moving', () => {
  it('shows the way live and writes it once', async () => {
    const { ui, boxes, undoSteps } = await openDesigner([first])
    await mouse.press(at(15, 15))
    await mouse.move(beside(at(15, 15), 10, 20))
    expect([ui.designerStatus.main, undoSteps()]).toEqual(['X: 12.65mm  Y: 15.29mm', 0])
    await mouse.release(beside(at(15, 15), 10, 20))
    expect([boxes(), undoSteps()]).toEqual([[[12.65, 15.29, 20, 10]], 1])
  })

  it('snaps several elements as one box, unless snapping is off', async () => {
    const { store, ui, boxes, undoSteps, saveSetting } = await openDesigner([first, second])
    await userEvent.keyboard('{Control>}a{/Control}')
    // The middle of both lies 10 mm left of the label's.
    const target = beside(at(15, 15), 37)
    await mouse.press(at(15, 15))
    await mouse.move(target)
    expect([ui.designerStatus.snap, count('snap-guide')]).toEqual(['吸附：画布中线', 1])
    await mouse.release(target)
    expect([boxes().map(([x]) => x), undoSteps(), count('snap-guide')]).toEqual([[20, 70], 1, 0])

    store.undo()
    await userEvent.click(byRole('snap-toggle'))
    await mouse.drag(at(15, 15), target)
    expect([boxes().map(([x]) => x), ui.designerStatus.snap]).toEqual([[19.79, 69.79], '吸附：关'])
    expect(saveSetting).toHaveBeenCalledWith('designer.snapEnabled', false)
  })

  it('takes a selected line by its middle', async () => {
    const { boxes } = await openDesigner([elementOf('line', 'line', [10, 30, 30, 0.2])])
    await mouse.click(at(25, 30))
    await mouse.drag(at(25, 30), beside(at(25, 30), 20, 20))
    expect(boxes()).toEqual([[15.29, 35.29, 30, 0.2]])
  })

  it('leaves an element beside a snap line where it is when it comes back to its start', async () => {
    const { undoSteps } = await openDesigner([elementOf('close', 'rect', [2.3, 10, 20, 10])])
    await mouse.press(at(15, 15))
    await mouse.move(at(30, 30))
    await mouse.move(at(15, 15))
    await mouse.release(at(15, 15))
    expect(undoSteps()).toBe(0)
  })

  it('puts an element of a locked template back', async () => {
    const { undoSteps } = await openDesigner([first], { passwordLock: PASSWORD_LOCK })
    await mouse.drag(at(15, 15), at(40, 40))
    expect([undoSteps(), centreOf('[data-handle="nw"]')]).toEqual([0, at(10, 10)])
  })
})

it.each([
  { name: 'Escape in a move', from: () => at(15, 15), stop: escape },
  { name: 'Escape in a resize', from: () => at(30, 20), stop: escape },
  { name: 'another window in a resize', from: () => at(30, 20), stop: leaveWindow },
  { name: 'Escape while drawing', tool: 'r', from: () => at(40, 40), stop: escape },
])('writes nothing after $name', async ({ tool, from, stop }) => {
  const { undoSteps } = await openDesigner([first])
  await mouse.click(at(15, 15))
  if (tool) await userEvent.keyboard(tool)
  await mouse.press(from())
  await mouse.move(at(70, 70))
  await stop()
  await mouse.release(at(70, 70))
  expect([undoSteps(), centreOf('[data-handle="se"]')]).toEqual([0, at(30, 20)])
  expect([count('create-preview'), document.body.style.cursor]).toEqual([0, ''])
})

function escape() {
  return userEvent.keyboard('{Escape}')
}

async function leaveWindow() {
  window.dispatchEvent(new Event('blur'))
  await nextTick()
}

describe('resizing', () => {
  it('stores a barcode as stretched, in the same step', async () => {
    const code = elementOf('1234', 'barcode', [10, 10, 30, 15], { barcode: { fit: 'module' } })
    const { stored, undoSteps } = await openDesigner([code])
    await mouse.click(at(15, 15))
    await mouse.drag(centreOf('[data-handle="e"]'), beside(centreOf('[data-handle="e"]'), 20, 20))
    expect(stored()).toMatchObject([{ width: 35.29, height: 15, barcode: { fit: 'stretch' } }])
    expect(undoSteps()).toBe(1)
  })

  it('says that the size of a text does not follow', async () => {
    const { ui } = await openDesigner([elementOf('text', 'text', [10, 10, 20, 10])])
    await mouse.click(at(15, 15))
    await mouse.press(at(30, 20))
    expect(ui.designerStatus.main).toBe('字号不随缩放变化，请在属性面板中调整')
    await mouse.release(at(30, 20))
    expect(ui.designerStatus.main).toBe('X: 10mm  Y: 10mm')
  })

  it('leaves a press on a handle to whatever else it begins', async () => {
    const { boxes, stored } = await openDesigner([first, second])
    const corner = () => centreOf('[data-handle="se"]')
    await userEvent.keyboard('{Control>}a{/Control}')
    await mouse.drag(corner(), beside(corner(), 20, 20))
    expect(boxes().map(([, , ...size]) => size)).toEqual([
      [20, 10],
      [10, 10],
    ])

    await mouse.click(at(20, 20))
    const before = corner()
    await mouse.drag(before, beside(before, 30, 10), { button: 'middle' })
    expect(corner()).toEqual(beside(before, 30, 10))
    await userEvent.keyboard('{Space>}')
    await mouse.drag(corner(), before)
    await userEvent.keyboard('{/Space}r')
    expect(corner()).toEqual(before)
    await mouse.drag(before, beside(before, 60, 60))
    expect(stored().map(({ type, width }) => [type, Math.round(width)])).toEqual([
      ['rect', 20],
      ['rect', 10],
      ['rect', 16],
    ])
  })
})

describe('drawing', () => {
  it('makes the element, selects it, and keeps the tool only with Alt', async () => {
    const { store, stored } = await openDesigner([])
    await userEvent.keyboard('r')
    await mouse.drag(at(30, 30), at(10, 20), { key: 'Alt' })
    await mouse.click(at(50, 50))
    await mouse.click(at(90, 10))
    expect(stored()).toMatchObject([
      { type: 'rect', x: near(10), y: near(20), width: near(20), height: near(10) },
      { type: 'rect', x: near(50), y: near(50), width: 20, height: 20 },
    ])
    expect(store.selectedIds).toEqual([])
  })

  it("gives a template of QR codes one that holds the sheet's barcode column", async () => {
    const { sheet, stored } = await openDesigner([], { barcodeFormat: 'QRCODE' })
    sheet.setPrintConfig({ ...sheet.printConfig, barcodeColumnKey: 'A' })
    await userEvent.keyboard('b')
    await mouse.click(at(10, 10))
    const source = { mode: 'column', columnKey: 'A', columnName: '款号' }
    expect(stored()).toMatchObject([{ type: 'qrcode', width: 18, height: 18, source }])
  })
})

describe('the view', () => {
  it('pans with the middle button and while Space is held, and moves no element', async () => {
    const { undoSteps } = await openDesigner([first])
    const corner = at(0, 0)
    await mouse.drag(at(15, 15), beside(at(15, 15), 30, 10), { button: 'middle' })
    await userEvent.keyboard('{Space>}')
    await mouse.drag(at(15, 15), beside(at(15, 15), 5, 5))
    await userEvent.keyboard('{/Space}')
    expect([at(0, 0), undoSteps()]).toEqual([beside(corner, 35, 15), 0])
    await mouse.drag(at(15, 15), at(20, 20))
    expect(undoSteps()).toBe(1)
  })

  it('zooms about the pointer with Ctrl and the wheel, and pans sideways with Shift', async () => {
    await openDesigner([first])
    const { x, y } = at(20, 20)
    const turn = async (keys: WheelEventInit) => {
      const event = new WheelEvent('wheel', { clientX: x, clientY: y, deltaY: 100, ...keys })
      byRole('canvas-workspace').dispatchEvent(event)
      await nextTick()
    }
    await turn({ ctrlKey: true })
    expect([at(20, 20), byRole('zoom-list').querySelector('button')?.textContent]).toEqual([
      { x, y },
      '91%',
    ])
    await turn({ shiftKey: true })
    expect(at(20, 20)).toEqual({ x: x - 100, y })
  })

  it('fits a label that is too large, also one that comes later', async () => {
    const { store } = await openDesigner([])
    const label = store.activeTemplate?.label
    if (label) store.setActiveTemplateLabel({ ...label, height: 300 })
    await nextTick()
    expect(byRole('canvas-paper').offsetHeight).toBe(byRole('canvas-workspace').offsetHeight - 40)
  })
})
