/**
 * Reads page count, page sizes and embedded fonts out of a PDF by searching its bytes as text,
 * without parsing it. `inspectPdf` gathers the facts and `pdfMismatch` holds them against the
 * expected pages and label size. What the search cannot see counts as unknown and not as wrong.
 */
const MM_PER_INCH = 25.4
const POINTS_PER_INCH = 72
/** The browser rounds pages to whole pixels of its own. */
const PDF_SIZE_TOLERANCE_PT = 1

/**
 * The lookahead keeps `/Type /Pages`, the node above the pages, out of the count.
 */
const PAGE = /\/Type\s*\/Page(?![A-Za-z])/g
const PAGE_BOX = /\/MediaBox\s*\[\s*(-?[\d.]+)\s+(-?[\d.]+)\s+(-?[\d.]+)\s+(-?[\d.]+)\s*\]/g
const FONT_FILE = /\/FontFile[23]?(?![A-Za-z])/g

export interface PdfInspection {
  /** Null when the pages are written in a way that a search does not find. */
  pageCount: number | null
  pageSizesPt: { width: number; height: number }[]
  embeddedFontFiles: number
}

export function inspectPdf(pdf: Buffer): PdfInspection {
  // Latin-1 turns each byte into one character, so binary streams cannot break the decoding.
  const text = pdf.toString('latin1')
  const pageSizesPt = [...text.matchAll(PAGE_BOX)].map((match) => {
    const [left = 0, bottom = 0, right = 0, top = 0] = match.slice(1).map(Number)
    // The corners may come in either order: from 10 to -131.5 is still a width of 141.5.
    return { width: Math.abs(right - left), height: Math.abs(top - bottom) }
  })
  return {
    pageCount: countOf(text, PAGE) || null,
    pageSizesPt,
    embeddedFontFiles: countOf(text, FONT_FILE),
  }
}

/** Says what is wrong with the file, null when nothing is. */
export function pdfMismatch(
  { pageCount, pageSizesPt }: PdfInspection,
  expectedPages: number,
  widthMm: number,
  heightMm: number,
): string | null {
  if (pageCount === null) return null
  if (pageCount !== expectedPages) return `PDF 有 ${pageCount} 页，应为 ${expectedPages} 页`
  const expected = { width: toPoints(widthMm), height: toPoints(heightMm) }
  // With no box found there is nothing to compare, and the sizes pass. Otherwise one side that is
  // off is enough: 144 against 141.73 points differs by 2.27.
  const wrong = pageSizesPt.find(
    ({ width, height }) => isOff(width, expected.width) || isOff(height, expected.height),
  )
  return wrong ? `PDF 页面 ${sizeText(wrong)}，应为 ${sizeText(expected)}` : null
}

function isOff(side: number, wanted: number): boolean {
  return Math.abs(side - wanted) > PDF_SIZE_TOLERANCE_PT
}

function countOf(text: string, pattern: RegExp): number {
  return text.match(pattern)?.length ?? 0
}

function toPoints(mm: number): number {
  return (mm / MM_PER_INCH) * POINTS_PER_INCH
}

function sizeText({ width, height }: { width: number; height: number }): string {
  return `${width.toFixed(2)}×${height.toFixed(2)}pt`
}
