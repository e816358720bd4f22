import { printRules } from '@/config/printRules'
import { escapeHtml } from '../escapeHtml'
import { mmToCssPx } from '../units'
import { LABEL_LANGUAGE } from './labelCanvas'
import { shownLabelFonts } from './labelFonts'
import { renderLabel } from './labelRenderer'
import { round2, type PageGeometry, type PageSlot } from './pageGeometry'
import type { LabelIssue, LabelRenderInput } from './types'

/** Ready markup, or what to render it from. */
type PrintPageLabel = string | LabelRenderInput

interface PrintPageOptions {
  readonly title?: string
  /** The index of the first label, for inputs without a place in a job's numbering. */
  readonly startPieceIndex?: number
  readonly today?: Date | string
}

interface PrintPageLabels {
  readonly labels: readonly string[]
  /** One list for each label; ready markup has none. */
  readonly issues: readonly (readonly LabelIssue[])[]
}

const DEFAULT_TITLE = '标签打印'

/** The document that a printer or an export gets: each label is a page of its own size. */
export function buildPrintPage(
  labels: readonly PrintPageLabel[],
  { widthMm, heightMm }: Pick<PageGeometry, 'widthMm' | 'heightMm'>,
  options: PrintPageOptions = {},
): string {
  const pages = renderPrintPageLabels(labels, options).labels.map(pageMarkup)
  return wrapDocument(options.title, pageStyles(widthMm, heightMm), pages)
}

/** Builds the same for pages that hold several labels. */
export function buildLayoutPrintPage(
  labels: readonly PrintPageLabel[],
  geometry: PageGeometry,
  options: PrintPageOptions = {},
): string {
  const { slots, widthMm, heightMm } = geometry
  const rendered = renderPrintPageLabels(labels, options).labels
  const perPage = Math.max(1, geometry.perPage)
  const pages = Array.from({ length: Math.ceil(rendered.length / perPage) }, (_, page) =>
    pageMarkup(
      rendered
        .slice(page * perPage, (page + 1) * perPage)
        .map((label, place) => slotMarkup(label, slots[place], geometry))
        .join(''),
    ),
  )
  const styles = `${pageStyles(widthMm, heightMm)}\n\n${slotStyles(geometry)}`
  return wrapDocument(options.title, styles, pages)
}

function renderPrintPageLabels(
  labels: readonly PrintPageLabel[],
  { startPieceIndex = 0, today = new Date() }: PrintPageOptions,
): PrintPageLabels {
  const results = labels.map((label, index) =>
    typeof label === 'string'
      ? { html: label, issues: [] }
      : renderLabel({
          ...label,
          pieceIndex: label.pieceIndex ?? startPieceIndex + index,
          today: label.today ?? today,
        }),
  )
  return { labels: results.map(({ html }) => html), issues: results.map(({ issues }) => issues) }
}

function pageMarkup(content: string): string {
  return `<div class="page">${content}</div>`
}

/** Print jobs cut the labels out of the page by these numbers. */
function slotMarkup(label: string, slot: PageSlot | undefined, geometry: PageGeometry): string {
  if (!slot) throw new Error('排布槽位不足')
  const [x, y] = [round2(slot.xMm), round2(slot.yMm)]
  return [
    `<div class="slot" data-slot-x-mm="${x}" data-slot-y-mm="${y}"`,
    ` data-slot-width-mm="${round2(geometry.labelWidthMm)}"`,
    ` data-slot-height-mm="${round2(geometry.labelHeightMm)}"`,
    ` style="left:${x}mm;top:${y}mm">${label}</div>`,
  ].join('')
}

/**
 * The paper is the label itself. Any margin would make the engine crop or shrink the page, and with
 * it the bars; a break behind the last page would feed a blank label after every batch. So would what
 * lies below the label's edge, and what lies beside it would shrink all pages, if it counted.
 */
function pageStyles(widthMm: number, heightMm: number): string {
  const width = `${round2(widthMm)}mm`
  const height = `${round2(heightMm)}mm`
  return `@page { size: ${width} ${height}; margin: 0; }
html, body { margin: 0; padding: 0; background: ${printRules.paperColor}; }
html, body, .page, .page * { -webkit-print-color-adjust: exact; print-color-adjust: exact; }
.page { width: ${width}; height: ${height}; overflow: hidden; page-break-after: always; break-after: page; }
.page:last-child { page-break-after: auto; break-after: auto; }
@media print { .page { height: ${printedHeightPx(heightMm)}px; contain: size; } }`
}

/**
 * Printing a PDF, the engine counts in 256ths of our pixels, and finds many a page one of them longer
 * than its paper, which would begin another. An even number of them always fits, and loses no dot to
 * rounding.
 */
function printedHeightPx(heightMm: number): number {
  return Math.floor(mmToCssPx(round2(heightMm), 1) * 128) / 128
}

function slotStyles({ labelWidthMm, labelHeightMm }: PageGeometry): string {
  const size = `width: ${round2(labelWidthMm)}mm; height: ${round2(labelHeightMm)}mm;`
  return `.page { position: relative; }
.slot { position: absolute; ${size} overflow: hidden; }`
}

function wrapDocument(title = DEFAULT_TITLE, styles: string, pages: readonly string[]): string {
  return `<!DOCTYPE html>
<html lang="${LABEL_LANGUAGE}" data-fonts="${shownLabelFonts().join()}">
<head>
<meta charset="UTF-8">
<title>${escapeHtml(title)}</title>
<style>
${styles}
</style>
</head>
<body>
${pages.join('\n')}
</body>
</html>
`
}
