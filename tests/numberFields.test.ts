/*
 * Types a number far too low and then one far too high into fields of the designer's property
 * panel and reads back what the document holds. One element of each type is laid out on a
 * template, and a field's row in the table names the element to select, the label to look for and
 * the values expected. Results are gathered over all fields and compared at the end, so a failure
 * shows the whole picture at once.
 */
import type { Page } from 'puppeteer-core'
import { expect, it } from 'vitest'
import type { ElementType } from '@/core/document/records'
import { elementOf, templateOf } from '@/features/designer/testing/elements'
import { scratchFolder } from '@/testing/scratchFolder'
import { clickLabel, elementsInPage, enterDesigner } from './harness/designer'
import { shownFile } from './harness/mainWindow'
import { writeProject } from './harness/projectFiles'
import { useProgram } from './harness/useProgram'

/**
 * The order matters: an element's index fixes its place on the label, and the click that selects
 * it is worked out from the same index.
 */
const TYPES: readonly ElementType[] = ['text', 'barcode', 'rect', 'qrcode']

/** With the unit shown, and what the document holds after -999 and after 999. */
const FIELDS = [
  { type: 'text', name: 'X', key: 'x', shown: ['mm', -999, 999] },
  { type: 'text', name: '宽', key: 'width', shown: ['mm', 1, 999] },
  { type: 'text', name: '字号', key: 'fontSize', shown: ['pt', 4, 200] },
  { type: 'text', name: '行高', key: 'lineHeight', shown: ['', 0.8, 3] },
  { type: 'text', name: '字间距', key: 'letterSpacing', shown: ['pt', -5, 20] },
  { type: 'text', name: '最小字号', key: 'minFontSize', shown: ['pt', 6, 200] },
  { type: 'barcode', name: '静区', key: 'quietZone', shown: ['mm', 2, 20] },
  { type: 'barcode', name: '条码高度', key: 'barHeight', shown: ['mm', 8, 100] },
  { type: 'barcode', name: '文字大小', key: 'textSize', shown: ['pt', 4, 20] },
  { type: 'rect', name: '线宽', key: 'strokeWidth', shown: ['mm', 0.2, 10] },
  { type: 'rect', name: '圆角', key: 'radius', shown: ['mm', 0, 20] },
  { type: 'qrcode', name: '高', key: 'height', shown: ['mm', 5, 999] },
] as const

/**
 * Tab takes the focus out of the field, and the document is read only after that.
 */
async function typeNumber(page: Page, input: string, text: string): Promise<void> {
  await page.click(input)
  await page.keyboard.type(text)
  await page.keyboard.press('Tab')
}

it.each([
  { brand: 'brenvik', file: '吊牌.bvkp' },
  { brand: 'norlune', file: '吊牌.nrlp' },
] as const)('keeps the numbers of $file within what can be printed', async ({ brand, file }) => {
  // The elements stand 20 apart and are 18 high, so they don't touch. The type serves as id
  // because each type occurs once.
  const elements = TYPES.map((type, index) =>
    elementOf('12', type, [2, 2 + 20 * index, 18, 18], {
      id: type,
      ...(type === 'barcode' && { barcode: { fit: 'module' } }),
    }),
  )
  const more = { templates: [templateOf(elements)], activeTemplateId: 'template' }
  const path = writeProject(scratchFolder(), file, [], more)
  const page = await useProgram({ brand, files: [path] }).mainPage()
  await shownFile(page, file)
  await enterDesigner(page)

  const found: unknown[] = []
  for (const { type, name, key } of FIELDS) {
    // Fetches the elements anew on each call, then lays the text, barcode and shape settings over
    // the element's own, so a single key finds a value at either level. An element that is not
    // found gives undefined.
    const stored = async () => {
      const element = (await elementsInPage(page)).find(({ id }) => id === type)
      return { ...element, ...element?.text, ...element?.barcode, ...element?.shape }[key]
    }
    // Aims 2 inside the element's corner: rect has index 2, starts at y 42 and is clicked at y 44.
    await clickLabel(page, [4, 4 + 20 * TYPES.indexOf(type)])
    // The whole label text must be equal; a partial match for 字号 would also find 最小字号.
    const label = `//*[@data-role="property-panel"]//label[span[normalize-space()="${name}"]]`
    const input = `::-p-xpath(${label}//input)`
    // Kept so that the field can be put back after the two extremes.
    const before = await page.$eval(input, (one) => (one as HTMLInputElement).value)
    const shown = [await page.$eval(input, (one) => one.nextElementSibling?.textContent ?? '')]
    // Both are typed into the same field in turn: for 行高 the document holds 0.8 after the first
    // and 3 after the second.
    for (const typed of ['-999', '999']) {
      await typeNumber(page, input, typed)
      shown.push(String(await stored()))
    }
    // The next element must not lie under this one.
    await typeNumber(page, input, before)
    found.push([name, ...shown])
  }
  expect(found).toEqual(FIELDS.map(({ name, shown }) => [name, ...shown.map(String)]))
})
