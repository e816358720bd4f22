/*
 * Pins the system names, with builds 22000 and 21999 on either side of the border between Windows
 * 11 and 10.
 */
import { expect, it } from 'vitest'
import { resolveOsName } from './systemInfo'

it.each([
  ['win32', 22000, 10, 'Windows 11'],
  ['win32', 21999, 10, 'Windows 10'],
  ['win32', 7601, 6, 'Windows 7/8/8.1'],
  ['win32', 0, 5, 'Windows'],
  ['darwin', 0, 23, 'macOS'],
  ['linux', 0, 6, 'Linux'],
  ['freebsd', 0, 14, 'freebsd'],
])('%s, build %i of version %i, is %s', (name, build, major, expected) => {
  expect(resolveOsName(name, build, major)).toBe(expected)
})
