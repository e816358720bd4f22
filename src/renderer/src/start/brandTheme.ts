import type { GlobalThemeOverrides } from 'naive-ui'
import type { BrandTheme } from '@brands/brandConfig'
import { shell } from '@/config/designTokens'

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

/** The same look for the ready-made controls, which compute shades of their accent themselves. */
export function controlKitTheme(theme: BrandTheme | null): GlobalThemeOverrides {
  const { primary, primaryHover, primaryPress } = theme ?? shell.color
  const fontSize = `${shell.font.body}px`
  return {
    common: {
      primaryColor: primary,
      primaryColorHover: primaryHover,
      primaryColorPressed: primaryPress,
      primaryColorSuppl: primaryHover,
      borderRadius: `${shell.radius.ctl}px`,
      fontSize,
      textColorBase: shell.color.text,
      // So that they stand beside our own controls without a seam.
      fontSizeTiny: fontSize,
      fontSizeSmall: fontSize,
      fontSizeMedium: fontSize,
      heightTiny: `${shell.size.ctlSmallH}px`,
      heightSmall: `${shell.size.ctlCompactH}px`,
      heightMedium: `${shell.size.ctlH}px`,
      borderColor: 'var(--color-line-control)',
      placeholderColor: 'var(--color-text3)',
      iconColor: 'var(--color-text3)',
      iconColorDisabled: 'var(--color-text-disabled)',
      inputColorDisabled: 'var(--color-disabled)',
      placeholderColorDisabled: 'var(--color-text-disabled)',
      textColorDisabled: 'var(--color-text-disabled)',
    },
  }
}

function hexToRgba(color: string, alpha: number): string {
  const [red, green, blue] = [1, 3, 5].map((at) => Number.parseInt(color.slice(at, at + 2), 16))
  return `rgba(${red}, ${green}, ${blue}, ${alpha})`
}
