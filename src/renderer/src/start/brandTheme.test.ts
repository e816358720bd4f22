import { expect, it } from 'vitest'
import type { BrandTheme } from '@brands/brandConfig'
import { brandThemeCssVars } from './brandTheme'

const theme: BrandTheme = {
  primary: '#007DFF',
  primaryWeak: '#E8F3FF',
  primaryPress: '#0065CC',
  primaryHover: '#2B92FF',
  calloutInfoFg: '#0A5FB8',
  headerRow: null,
}

it('gives the canvas translucent shades of the accent', () => {
  expect(brandThemeCssVars(theme)).toMatchObject({
    '--dz-edit-fill': 'rgba(0, 125, 255, 0.04)',
    '--dz-marquee-fill': 'rgba(0, 125, 255, 0.08)',
    '--shadow-input-focus': '0 0 0 2px #E8F3FF',
  })
})

it("replaces the names row's colours only when the brand has some", () => {
  const headerRow = { background: '#F2E9DC', grid: '#DCCFBD', filterArrow: '#4D4D4D' }
  expect(brandThemeCssVars(theme)).not.toHaveProperty('--xl-headrow-bg')
  expect(brandThemeCssVars({ ...theme, headerRow })).toMatchObject({ '--xl-headrow-bg': '#F2E9DC' })
})
