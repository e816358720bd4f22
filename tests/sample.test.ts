import { fileURLToPath } from 'node:url'
import { expect, it } from 'vitest'
import { clickRole } from './harness/controlBar'
import { readProject } from './harness/projectFiles'
import { openPreview, shownText } from './harness/previewWindow'
import { openShop, PRINTER } from './printing/openShop'

const sampleFor = (extension: string) =>
  readProject(fileURLToPath(new URL(`../samples/garment-tag.${extension}`, import.meta.url)))

it('the sample is the same for both brands, and prints every row without a complaint', async () => {
  const sample = sampleFor('bvkp')
  expect(sampleFor('nrlp')).toEqual(sample)
  const { program, page, printed } = await openShop(sample, { printerName: PRINTER })
  const preview = await openPreview(program, page)
  await clickRole(preview, 'preview-start-print')

  expect(await printed()).toEqual(
    sample.sheet.rows.map(({ cells: [, style, , , , , , ean, quantity] }) =>
      expect.toBeOneOf([
        `${ean},${style} PRINT 1,${quantity}`,
        `${style},${ean} PRINT 1,${quantity}`,
      ]),
    ),
  )
  await shownText(preview, 'preview-print-result', '共提交 24 张')
  expect(await preview.$('[data-role="preview-issue-toggle"]')).toBeNull()
  expect(await page.$$('.tone-warning, .tone-danger')).toEqual([])
})
