/*
 * Checks the frames that warn on the canvas, read from the page as pairs of element id and kind.
 * The cases cover columns and sizes at rest, a barcode whose content changes with the data row,
 * and one in the middle of a resize.
 */
import { expect, it } from 'vitest'
import { nextTick } from 'vue'
import { boundTo, elementOf } from '../testing/elements'
import { at, mouse, openDesigner } from '../testing/openDesigner'

function frames(): string[] {
  const shown = document.querySelectorAll<HTMLElement>('[data-role="status-frame"]')
  return [...shown].map(({ dataset }) => `${dataset.elementId} ${dataset.kind}`)
}

it('warns of doubtful columns and of what does not fit its box or the label', async () => {
  await openDesigner([
    elementOf('sound', 'field', [70.1, 72, 29.9, 8], boundTo('A', '款号')),
    elementOf('new', 'field', [0, 0, 30, 8]),
    elementOf('renamed', 'field', [0, 10, 30, 8], boundTo('B', '色号')),
    elementOf('gone', 'field', [-1, 20, 30, 8], boundTo('Z', '尺码')),
    elementOf('qr', 'qrcode', [40, 0, 10, 10]),
    elementOf('12', 'barcode', [40, 20, 20, 16], { source: { prefix: 'NEVER-ENCODED-PREFIX' } }),
    elementOf('中文', 'barcode', [40, 40, 50, 16]),
  ])
  // One element can have two frames: gone has a lost column and also starts at x -1, outside the
  // label. The element sound ends at 100 across and 80 down, and gets none.
  expect(frames()).toEqual(['renamed byKey', 'gone lost', 'gone overflow', 'qr overflow'])
})

it('measures a bound barcode with the current row of the real data', async () => {
  const { ui } = await openDesigner([
    elementOf('b', 'barcode', [0, 0, 30, 16], boundTo('A', '款号')),
  ])
  const seen = []
  for (const [isReal, row] of [
    [false, 1],
    [true, 1],
    [true, 7],
  ] as const) {
    ui.designerRealData = isReal
    ui.sheetCurrentRow = row
    await nextTick()
    seen.push([frames(), ui.designerStatus.preview])
  }
  // The box stays the same throughout, so the frame comes and goes with the data alone.
  expect(seen).toEqual([
    [[], ''],
    [['b overflow'], '预览第 3 行'],
    [[], '预览第 2 行'],
  ])
})

it('judges a barcode in mid-resize as the stretched one that it will be', async () => {
  const code = elementOf('ABCDEFGHIJ', 'barcode', [10, 10, 30, 16], { barcode: { fit: 'module' } })
  await openDesigner([code])
  await mouse.click(at(15, 15))
  // The right handle sits here: 10 + 30 across, and 10 plus half of 16 down.
  await mouse.press(at(40, 18))
  expect(frames()).toEqual(['ABCDEFGHIJ overflow'])
  // The box is now 2 mm narrower, yet the warning goes, because the bars count as stretched.
  await mouse.move(at(38, 18))
  expect(frames()).toEqual([])
  await mouse.release(at(38, 18))
})
