/*
 * Plants a leftover lock link in a scratch folder, prepares the profile there and checks that only
 * a link naming this computer survives.
 */
import { readdirSync, symlinkSync } from 'node:fs'
import { hostname } from 'node:os'
import { join } from 'node:path'
import { expect, it } from 'vitest'
import { scratchFolder } from '@/testing/scratchFolder'
import { prepareBrowserProfile } from './browserProfile'

it.skipIf(process.platform === 'win32').each([
  { computer: `old-${hostname()}`, kept: ['Default'] },
  { computer: hostname(), kept: ['Default', 'SingletonLock'] },
])('a profile that a crash has left marked by $computer keeps $kept', ({ computer, kept }) => {
  const folder = scratchFolder()
  // A dangling link will do, as only its text is read and the trailing "-4711" is cut off before
  // the names are compared.
  symlinkSync(`${computer}-4711`, join(folder, 'SingletonLock'))
  prepareBrowserProfile(folder, [])
  expect(readdirSync(folder).toSorted()).toEqual(kept)
})
