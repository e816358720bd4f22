/*
 * Installs the bridge on a stub transport and checks that the page's global api withstands both
 * assignment and redefinition.
 */
import { expect, it } from 'vitest'
import installBridge from './installBridge'

it('gives the page an api that no script can replace', () => {
  installBridge({ request: async () => null, listen: () => () => {} })

  expect(() => Object.assign(globalThis, { api: {} })).toThrow(TypeError)
  expect(() => Object.defineProperty(globalThis, 'api', { value: {} })).toThrow(TypeError)
  expect(Object.keys(api)).toContain('file')
})
