/*
 * Pins the order in which a brand is chosen, and that unknown ids throw.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { brandById, requestedBrandId } from './registry'

afterEach(() => {
  vi.unstubAllEnvs()
  vi.unstubAllGlobals()
})

// An empty built-in id counts as none, so the environment decides; a filled one wins over it.
it.each([
  { built: undefined, environment: '', id: 'brenvik' },
  { built: '', environment: 'norlune', id: 'norlune' },
  { built: 'brenvik', environment: 'norlune', id: 'brenvik' },
])('a build for "$built" run with "$environment" is $id', ({ built, environment, id }) => {
  vi.stubGlobal('__BRAND_ID__', built)
  vi.stubEnv('VELMORA_BRAND', environment)
  expect(requestedBrandId()).toBe(id)
})

it('a misspelt brand is refused, not replaced', () => {
  expect(() => brandById('Norlune')).toThrow('未知的品牌「Norlune」，可选：brenvik、norlune')
})
