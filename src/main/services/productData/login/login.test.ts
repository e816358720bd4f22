/*
 * Exercises the login both through the whole service, with a product server and real files in a
 * folder, and through desktopLogin alone, with a fake browser. The cases cover how a token is kept
 * and dropped, which callbacks are refused, and how a login ends without a token.
 */
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { expect, it } from 'vitest'
import { garments } from '@tests/productData/catalogue'
import { refuse } from '@tests/productData/productServer'
import { useProductServer } from '@tests/productData/useProductServer'
import { openService } from '../testing/openService'
import { desktopLogin } from './desktopLogin'

/**
 * The plus sign would become a space if it went into a query unescaped.
 */
const TOKEN = 'secret+token/42'
const authUrl = 'https://products.invalid/login'

it('keeps the token for the next run, in no log and in no file in the clear', async () => {
  const server = await useProductServer(garments(2), { token: TOKEN })
  const { service, restart, folder } = openService({ baseUrl: server.url, access: 'desktopLogin' })
  // Without a token the sync ends before any request is sent.
  expect(await service.syncNow()).toMatchObject({ failure: { code: 'NOT_LOGGED_IN' } })
  expect(server.requests).toEqual([])

  expect(await service.login()).toEqual({ ok: true })
  const next = restart()
  expect(await next.syncNow()).toMatchObject({ ok: true })
  const written = readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map(({ parentPath, name }) => readFileSync(join(parentPath, name), 'utf8'))
    .join()
  // The login message proves that the log is among the files read, so the absence of the token
  // below covers it too.
  expect(written).toContain('已登录产品资料系统')
  expect(written).not.toContain('secret')

  void server.failAfter(0, refuse(401))
  await next.checkUpdate()
  // The refused token ends the login, but the synced rows remain.
  expect(await next.getStatus()).toMatchObject({ login: 'logged_out', rowCount: 2 })
  // The service does not wait for the removal of a refused token, hence the polling.
  await expect.poll(() => existsSync(join(folder, 'product-data/token.bin'))).toBe(false)
})

it('is signed out only once the token file is gone', async () => {
  const { service, folder } = openService({ baseUrl: authUrl, access: 'desktopLogin' })
  const tokenPath = join(folder, 'product-data/token.bin')
  await service.useStaticToken(TOKEN)
  rmSync(tokenPath)
  // A directory in place of the file makes the removal fail, and the login flag may fall only
  // after a removal that worked.
  mkdirSync(tokenPath)
  await expect(service.logout()).rejects.toThrow('token.bin')
  expect(await service.getStatus()).toMatchObject({ login: 'logged_in' })

  rmSync(tokenPath, { recursive: true })
  await service.logout()
  expect(await service.getStatus()).toMatchObject({ login: 'logged_out' })
})

it('waits on through every knock but a valid callback', async () => {
  const statuses: number[] = []
  const longest = 'x'.repeat(4096)
  async function openExternal(address: string) {
    const query = new URL(address).searchParams
    const [callback, state] = [query.get('redirect_uri'), query.get('state')]
    const knock = async (rest: string, method = 'GET') =>
      statuses.push((await fetch(callback + rest, { method })).status)
    await knock(`?state=${state}&token=a`, 'POST')
    await knock(`/?state=${state}&token=a`)
    await knock('?state=other&token=a')
    // Refused in turn as empty, as containing a space once decoded, and as 4097 characters long;
    // the last has exactly the permitted 4096.
    for (const token of ['', 'a+b', `${longest}x`, longest]) {
      await knock(`?state=${state}&token=${token}`)
    }
  }
  expect(await desktopLogin({ authUrl, openExternal })).toBe(longest)
  // The seventh status is left out because the login can resolve before the fake browser has
  // recorded it.
  expect(statuses.slice(0, 6)).toEqual([404, 404, 400, 400, 400, 400])
})

it.each([
  [{ timeoutMs: 1 }, 'LOGIN_TIMEOUT'],
  [{ openExternal: () => Promise.reject(new Error()) }, 'LOGIN_CANCELLED'],
  [{ authUrl: 'http://127.0.0.1/login' }, 'NOT_CONFIGURED'],
])('with %o ends as %s', async (options, code) => {
  const login = desktopLogin({ authUrl, openExternal: async () => {}, ...options })
  await expect(login).rejects.toMatchObject({ code })
})

it('gives way to a newer login', async () => {
  const server = await useProductServer([], { token: TOKEN })
  const { service } = openService({ baseUrl: server.url, access: 'desktopLogin' })
  // The second call cancels the first, which must not spoil the second's success.
  expect(await Promise.all([service.login(), service.login()])).toMatchObject([
    { failure: { code: 'LOGIN_CANCELLED' } },
    { ok: true },
  ])
})
