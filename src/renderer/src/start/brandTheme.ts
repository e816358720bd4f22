import type { BrandTheme } from '@brands/brandConfig'

/** What a brand's colours replace in `styles/tokens.css`. */
export function brandThemeCssVars(theme: BrandTheme): Readonly<Record<string, string>> {
  const { primary, primaryWeak, headerRow } = theme
  return Object.freeze({
    '--color-primary': primary,
    '--color-primary-weak': primaryWeak,
    '--color-primary-press': theme.primaryPress,
    '--color-primary-hover': theme.primaryHover,
    '--color-callout-info-fg': theme.calloutInfoFg,
    '--shadow-input-focus': `0 0 0 2px ${primaryWeak}`,
    '--xl-cur-border': primary,
    '--xl-check-on-bg': primary,
    '--xl-filter-on': primary,
    '--xl-guide': primaryWeak,
    '--dz-sel-border': primary,
    '--dz-handle-border': primary,
    '--dz-create-preview': primary,
    '--dz-edit-border': primary,
    '--dz-edit-fill': hexToRgba(primary, 0.04),
    '--dz-drop-preview': primary,
    '--dz-drop-fill': hexToRgba(primary, 0.08),
    '--dz-snap-line': primary,
    '--dz-marquee-border': primary,
    '--dz-marquee-fill': hexToRgba(primary, 0.08),
    ...(headerRow && {
      '--xl-headrow-bg': headerRow.background,
      '--xl-headrow-grid': headerRow.grid,
      '--xl-filter-arrow': headerRow.filterArrow,
    }),
  })
}

export function applyBrandTheme(element: HTMLElement, theme: BrandTheme | null): void {
  if (theme === null) return
  for (const [property, value] of Object.entries(brandThemeCssVars(theme))) {
    element.style.setProperty(property, value)
  }
}

function hexToRgba(color: string, alpha: number): string {
  const [red, green, blue] = [1, 3, 5].map((at) => Number.parseInt(color.slice(at, at + 2), 16))
  return `rgba(${red}, ${green}, ${blue}, ${alpha})`
}
