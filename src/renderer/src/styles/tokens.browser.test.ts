/*
 * Compares the custom properties of the style sheet with the design constants that code uses, and
 * measures whether text stays legible under two brand themes. Both tests read computed values from
 * the root element in a real browser, so they see the style sheet together with whatever a theme
 * has laid over it. Property names are derived from the keys of the constants, and colours are
 * turned into contrast ratios.
 */
import { afterEach, expect, it } from 'vitest'
import { brenvikBrand } from '@brands/brenvik/brand'
import { norluneBrand } from '@brands/norlune/brand'
import { designer, grid, preview, shell } from '@/config/designTokens'
import { applyBrandTheme } from '@/start/brandTheme'
import './tokens.css'

const root = document.documentElement

// Inline styles on the root take precedence over the style sheet and would otherwise carry one
// brand's colours into the next test.
afterEach(() => root.removeAttribute('style'))

it('declares the values that code reads', () => {
  const { ruler } = designer
  const expected = {
    ...named('--color-', shell.color),
    ...named('--radius-', shell.radius),
    ...named('--space-', shell.space),
    ...named('--font-', shell.font),
    ...named('--size-', shell.size),
    ...named('--xl-size-', grid.size),
    '--dz-ruler-thickness': ruler.thicknessPx,
    '--dz-ruler-font': ruler.fontPx,
    '--dz-ruler-bg': ruler.bg.toLowerCase(),
    '--dz-ruler-fg': ruler.fg.toLowerCase(),
    '--dz-ruler-line': ruler.line.toLowerCase(),
    '--dz-ruler-highlight-bar': ruler.highlightBarPx,
    '--dz-binding-frame': designer.canvas.fieldPlaceholder.stroke.toLowerCase(),
    '--dz-fit-padding': designer.fitPaddingPx,
    '--pv-page-gap': preview.pageGapPx,
  }
  // Each property is read back in the form of its expected value. Where a number is expected,
  // "8px" becomes 8, so the unit is not compared; everything else is compared as text.
  const declared = Object.fromEntries(
    Object.entries(expected).map(([name, value]) => [
      name,
      typeof value === 'number' ? Number.parseFloat(declaredValue(name)) : declaredValue(name),
    ]),
  )
  expect(declared).toEqual(expected)
})

it.each([brenvikBrand, norluneBrand])('keeps texts readable in the colours of $id', (brand) => {
  applyBrandTheme(root, brand.theme)
  // Each text colour stands with the grounds it is measured on. A new pairing in the interface has
  // to be added here to be covered.
  const grounds = {
    '--color-text': ['--color-surface', '--color-bg'],
    '--color-text2': ['--color-surface', '--color-bg'],
    '--color-text3': ['--color-surface', '--color-bg'],
    '--color-callout-info-fg': ['--color-primary-weak', '--color-surface'],
    '--color-callout-success-fg': ['--color-success-weak'],
    '--color-callout-warning-fg': ['--color-warning-weak', '--color-surface'],
    '--color-callout-danger-fg': ['--color-danger-weak', '--color-surface'],
  }
  // 4.5 is the least ratio that WCAG level AA asks for text of normal size. Failing pairs are
  // collected as words, so one run names them all.
  const faint = Object.entries(grounds).flatMap(([text, on]) =>
    on.filter((ground) => contrast(text, ground) < 4.5).map((ground) => `${text} on ${ground}`),
  )
  expect(faint).toEqual([])
})

/**
 * A capital becomes a hyphen and a small letter, so calloutInfoFg under --color- gives
 * --color-callout-info-fg. Digits get no hyphen: text2 gives --color-text2.
 */
function named(prefix: string, record: Record<string, string | number>) {
  return Object.fromEntries(
    Object.entries(record).map(([key, value]) => [
      prefix + key.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`),
      typeof value === 'string' ? value.toLowerCase() : value,
    ]),
  )
}

function declaredValue(name: string): string {
  return getComputedStyle(root).getPropertyValue(name)
}

/** The ratio by which the guidelines for readable screens judge. */
function contrast(one: string, other: string): number {
  // Sorting makes the order of the arguments irrelevant and keeps the ratio at 1 or above. Black
  // and white give 1.05 / 0.05 = 21.
  const [dark, light] = [luminance(one), luminance(other)].toSorted((a, b) => a - b)
  return ((light ?? 0) + 0.05) / ((dark ?? 0) + 0.05)
}

function luminance(name: string): number {
  // The offsets skip the # and expect six hex digits: #ff8000 is read as 255, 128 and 0. Theme
  // colours measured here must be written in that form.
  const [red = 0, green = 0, blue = 0] = [1, 3, 5].map((at) => {
    const channel = Number.parseInt(declaredValue(name).slice(at, at + 2), 16) / 255
    // Undoes the sRGB curve, because the weights below apply to amounts of light and not to stored
    // channel values.
    return channel <= 0.04045 ? channel / 12.92 : ((channel + 0.055) / 1.055) ** 2.4
  })
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue
}
