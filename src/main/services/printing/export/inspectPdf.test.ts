/*
 * Feeds the inspection small hand-made texts instead of real PDFs.
 */
import { expect, it } from 'vitest'
import { inspectPdf, pdfMismatch } from './inspectPdf'

/** The objects of a file that the inspection looks for. */
function pdfWith(pages: number, box = '0 0 141.5 85.0'): Buffer {
  // A label of 50 × 30 mm measures 141.73 × 85.04 points, so the default box is within the
  // tolerance.
  const page = `<< /Type /Page /MediaBox [${box}] >>`
  // `/Pages` and `/FontFileName` are decoys: counting either would spoil the expected numbers of
  // pages and fonts.
  return Buffer.from(`<< /Type /Pages >> ${page.repeat(pages)} /FontFile2 1 /FontFileName`)
}

it.each([
  { name: 'pages within a point', pdf: pdfWith(5), mismatch: null },
  { name: 'a box with moved corners', pdf: pdfWith(5, '10 -85 -131.5 0'), mismatch: null },
  { name: 'a missing page', pdf: pdfWith(4), mismatch: 'PDF 有 4 页，应为 5 页' },
  { name: 'pages that cannot be seen', pdf: pdfWith(0), mismatch: null },
  {
    name: 'a wider page',
    pdf: pdfWith(5, '0 0 144 85.04'),
    mismatch: 'PDF 页面 144.00×85.04pt，应为 141.73×85.04pt',
  },
])('$name: $mismatch', ({ pdf, mismatch }) => {
  const inspection = inspectPdf(pdf)
  expect(inspection.embeddedFontFiles).toBe(1)
  expect(pdfMismatch(inspection, 5, 50, 30)).toBe(mismatch)
})
