/*
 * Checks that opening a web address rejects with ENOENT when PATH leads to an empty folder and no
 * opener can be found.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { scratchFolder } from '@/testing/scratchFolder'
import { openWebAddress } from './openOutside'

it.skipIf(process.platform === 'win32')('says so when no browser can be started', async () => {
  vi.stubEnv('PATH', scratchFolder())
  onTestFinished(() => void vi.unstubAllEnvs())
  await expect(openWebAddress('https://products.invalid/')).rejects.toMatchObject({
    code: 'ENOENT',
  })
})
