/*
 * Checks the choice between installed browsers with small shell scripts that print a version, in a
 * folder that is all of PATH.
 */
import { chmodSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, expect, it, vi } from 'vitest'
import { scratchFolder } from '@/testing/scratchFolder'
import { findBrowser } from './findBrowser.mjs'

afterEach(() => vi.unstubAllEnvs())

// `chromium` is looked for before `google-chrome`, so 130 wins over 143; with 99 and 98 neither
// reaches 120 and the first one found is taken.
it.each([
  { installed: { chromium: 99, 'google-chrome': 143 }, taken: 'google-chrome' },
  { installed: { chromium: 130, 'google-chrome': 143 }, taken: 'chromium' },
  { installed: { chromium: 99, 'google-chrome': 98 }, taken: 'chromium' },
  { installed: { chromium: 99 }, taken: 'chromium' },
])('of $installed takes $taken', ({ installed, taken }) => {
  const folder = scratchFolder()
  for (const [name, version] of Object.entries(installed)) {
    writeFileSync(join(folder, name), `#!/bin/sh\necho 'Browser ${version}.0.1.2 on Linux'`)
    chmodSync(join(folder, name), 0o755)
  }
  vi.stubEnv('VELMORA_BROWSER', '')
  vi.stubEnv('PATH', folder)
  expect(findBrowser()).toBe(join(folder, taken))
})
