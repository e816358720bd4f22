import { chmod, stat } from 'node:fs/promises'
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import { openFileDesk, projectText } from '../testing/fileDesk'
import { writeSharedLink } from './sharedLinkFile'

let desk: Awaited<ReturnType<typeof openFileDesk>>
beforeEach(async () => {
  desk = await openFileDesk()
})
afterEach(() => desk.end())

const ID = '3f2b8c1e-5a4d-4e6f-8a7b-9c0d1e2f3a4b'
const LINK = { version: 1, teamId: ID, distributionId: ID, linkedAt: '2025-01-02T03:04:05Z' }
const KEEP_LOCAL = { version: 1, keepLocal: true }
const PROJECT = projectText({ 未来: [1] })

/** As for an account and a path outside its folders. */
const asAccount = async () => {}
const link = (name: string, value: unknown = LINK) =>
  writeSharedLink(desk.log, desk.path(name), value, asAccount)
const failure = (code: string) => expect.objectContaining({ code })

describe('a project that becomes a shortcut', () => {
  it('is secured beside it first', async () => {
    await desk.put('工程.BVKP', PROJECT)
    await link('工程.BVKP')
    expect(await desk.names()).toEqual(['工程.BVKP', '工程.认领前.bvkp'])
    expect(await desk.text('工程.认领前.bvkp')).toBe(PROJECT)
    expect(JSON.parse(await desk.text('工程.BVKP'))).toMatchObject({ sharedLink: LINK })

    // A shortcut has nothing to secure, and cannot become a local project by a mark.
    await link('工程.BVKP', { ...LINK, linkedAt: '2025-02-02T00:00:00Z' })
    expect(await desk.text('工程.认领前.bvkp')).toBe(PROJECT)
    await expect(link('工程.BVKP', KEEP_LOCAL)).rejects.toEqual(failure('INVALID_ARGUMENT'))
  })

  it('is secured for nobody who could not read it', async () => {
    await desk.put('工程.bvkp', PROJECT)
    await chmod(desk.path('工程.bvkp'), 0o600)
    await link('工程.bvkp')
    expect((await stat(desk.path('工程.认领前.bvkp'))).mode & 0o777).toBe(0o600)
  })

  it('is rewritten only once at a time', async () => {
    await desk.put('工程.bvkp', PROJECT)
    const answers = await Promise.allSettled([link('工程.bvkp'), link('工程.bvkp')])
    expect(answers).toMatchObject([
      { status: 'fulfilled' },
      { status: 'rejected', reason: { code: 'WRITE_FAILED' } },
    ])
  })

  it('stays as it is when another backup has the name', async () => {
    await desk.put('工程.bvkp', PROJECT)
    await desk.put('工程.认领前.bvkp', '更早的备份')
    await expect(link('工程.bvkp')).rejects.toEqual(failure('WRITE_FAILED'))
    expect(await desk.text('工程.bvkp')).toBe(PROJECT)
    expect(await desk.text('工程.认领前.bvkp')).toBe('更早的备份')
    await desk.put('工程.认领前.bvkp', PROJECT)
    await link('工程.bvkp')
  })

  it('keeps what somebody else saved in the meantime', async () => {
    await desk.put('工程.bvkp', PROJECT)
    const saveMeanwhile = async (path: string) => {
      if (path.includes('认领前')) await desk.put('工程.bvkp', '别人刚保存')
    }
    await expect(
      writeSharedLink(desk.log, desk.path('工程.bvkp'), LINK, saveMeanwhile),
    ).rejects.toEqual(failure('WRITE_FAILED'))
    expect(await desk.text('工程.bvkp')).toBe('别人刚保存')
  })
})

it('a project marked to stay local changes in nothing else', async () => {
  await desk.put('工程.bvkp', PROJECT)
  await link('工程.bvkp', KEEP_LOCAL)
  expect(JSON.parse(await desk.text('工程.bvkp'))).toEqual({
    ...JSON.parse(PROJECT),
    sharedLink: KEEP_LOCAL,
  })
  expect(await desk.names()).toEqual(['工程.bvkp'])
})

it.each([
  ['a bad link', PROJECT, { version: 1 }, 'INVALID_ARGUMENT'],
  ['a newer project', projectText({ version: '9.0' }), LINK, 'FILE_CORRUPTED'],
  ['a cloud copy', projectText({ cloud: { kind: 'shared' } }), LINK, 'CLOUD_CONTENT_FORBIDDEN'],
])('%s is refused', async (_, text, value, code) => {
  await desk.put('工程.bvkp', text)
  await expect(link('工程.bvkp', value)).rejects.toEqual(failure(code))
  expect(await desk.text('工程.bvkp')).toBe(text)
})

it('without an account there are no shortcuts', async () => {
  await desk.put('工程.bvkp', PROJECT)
  const answer = await desk.ask('file:writeSharedLink', desk.path('工程.bvkp'), LINK)
  expect(answer).toEqual({ ok: false, error: { code: 'CLOUD_CONTENT_FORBIDDEN' } })
  expect(await desk.names()).toEqual(['工程.bvkp'])
})
