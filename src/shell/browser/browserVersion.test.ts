/*
 * Checks that a recent version comes back without the product name and an old one throws.
 */
import { expect, it } from 'vitest'
import { readBrowserVersion } from './browserVersion'

it('refuses a browser that is too old by its name and number', () => {
  expect(readBrowserVersion('Chrome/120.0.6099.224')).toBe('120.0.6099.224')
  expect(() => readBrowserVersion('Edg/99.0.1150.36')).toThrow('浏览器 Microsoft Edge 99 太旧')
})
