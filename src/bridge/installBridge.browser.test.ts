import { expect, it } from 'vitest'
import installBridge from './installBridge'

it('gives the page an api that no script can replace, and keeps the browser out', () => {
  // Built into the script by the build.
  Object.assign(globalThis, { __PACKAGED__: true })
  installBridge({ request: async () => null, listen: () => () => {} })

  expect(() => Object.assign(globalThis, { api: {} })).toThrow(TypeError)
  expect(() => Object.defineProperty(globalThis, 'api', { value: {} })).toThrow(TypeError)
  expect(Object.keys(api)).toContain('file')

  const isStopped = (event: Event) => !document.body.dispatchEvent(event)
  const options = { bubbles: true, cancelable: true }
  expect(isStopped(new KeyboardEvent('keydown', { key: 'F5', ...options }))).toBe(true)
  expect(isStopped(new KeyboardEvent('keydown', { key: 'a', ...options }))).toBe(false)
  expect(isStopped(new MouseEvent('contextmenu', options))).toBe(true)
})
