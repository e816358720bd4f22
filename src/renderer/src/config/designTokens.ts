import { defaultEmbeddedFontFamily } from './embeddedFonts'
import { printRules } from './printRules'

/** CSS pixels unless the name says otherwise. `styles/tokens.css` declares the same values. */
export const shell = {
  color: {
    primary: '#007DFF',
    primaryWeak: '#E8F3FF',
    text: '#1F1F1F',
    text2: '#4D4D4D',
    text3: '#6B6B6B',
    line2: '#D9D9D9',
    bg: '#F5F6F8',
    warningWeak: '#FFF4E5',
    calloutWarningFg: '#8A4B08',
  },
  radius: { ctl: 4 },
  space: { s5: 20, s6: 24 },
  font: { body: 13, micro: 12 },
  size: {
    ctlSmallH: 26,
    splitterH: 4,
    miniPreviewW: 236,
    staticTextRows: 3,
    dialogViewportGutter: 16,
  },
} as const

export const grid = { size: { hairline: 1, filterW: 16 } } as const

export const designer = {
  element: {
    widthMm: 10,
    heightMm: 10,
    // A line's height is its thickness.
    lineHeightMm: printRules.minStrokeWidthMm,
    rotation: 0,
  },
  text: {
    fontFamily: defaultEmbeddedFontFamily,
    fontSizePt: 10,
    lineHeight: 1.25,
    letterSpacingPt: 0,
    minFontSizePt: printRules.minFontSizePt,
  },
  barcode: { barHeightMm: 12, textSizePt: 8, fontFamily: 'Consolas' },
  qrcode: { sizeMm: 18 },
  shape: {
    strokeWidthMm: printRules.minStrokeWidthMm,
    radiusMm: 0,
    dashMm: 1,
    dotMm: 0.3,
    gapMm: 0.6,
  },
  canvas: {
    fieldPlaceholder: {
      fill: shell.color.warningWeak,
      stroke: '#E9B26A',
      label: shell.color.calloutWarningFg,
    },
    pendingPlaceholder: {
      fill: shell.color.bg,
      stroke: shell.color.line2,
      label: shell.color.text2,
    },
  },
  ruler: {
    thicknessPx: 20,
    majorTickPx: 10,
    minorTickPx: 5,
    labelGapPx: 2,
    fontPx: shell.font.micro,
    bg: shell.color.bg,
    fg: shell.color.text3,
    line: shell.color.line2,
    highlight: shell.color.primary,
    highlightWeak: shell.color.primaryWeak,
    highlightBarPx: 2,
  },
  selection: { hitTolerancePx: 3 },
  fitPaddingPx: shell.space.s5,
} as const

export const preview = { pageGapPx: shell.space.s6 } as const
