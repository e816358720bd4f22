import { afterAll, beforeAll, expect, it } from 'vitest'
import type * as System from './inside/system'
import { buildForWindows } from './windowsScript'
import { startWine, type Wine } from './wine'

let wine: Wine
let call: Awaited<ReturnType<typeof buildForWindows<typeof System>>>
beforeAll(async () => {
  wine = await startWine()
  call = await buildForWindows(wine, new URL('inside/system.ts', import.meta.url))
})
afterAll(() => wine.stop())

it('keeps a secret from one run to the next', async () => {
  const data = await call('encrypt', ['口令 token'])
  expect(data.includes('token')).toBe(false)
  expect(await call('decrypt', [data])).toBe('口令 token')
})
