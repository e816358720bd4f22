import { createHash } from 'node:crypto'
import { appendFileSync, existsSync, readdirSync } from 'node:fs'
import { join } from 'node:path'
import { expect, it } from 'vitest'
import { scratchFolder } from '@/testing/scratchFolder'
import { createFeedUpdater } from './feedUpdater'

const INSTALLER = '#!/bin/sh\n'
const sha512 = createHash('sha512').update(INSTALLER).digest('hex')
const installer = { name: 'Setup.exe', sizeBytes: INSTALLER.length, sha512 }

function open(feed: object, { feedUrl = 'https://feed.invalid/a/', served = INSTALLER } = {}) {
  const dataFolder = scratchFolder()
  const ends: string[] = []
  const fetch = async (url: string) =>
    new Response(
      url.endsWith('.json') ? JSON.stringify({ version: '1.10.0', installer, ...feed }) : served,
    )
  const app = { version: '1.9.0', dataFolder, quit: () => void ends.push('quit') }
  const logger = { info() {}, warn() {} }
  const updater = createFeedUpdater({ app, http: { fetch } }, { feedUrl, logger })
  return { ...updater, ends, folder: join(dataFolder, 'updates') }
}

it.each([
  ['1.10.0', true],
  ['2.0.0', true],
  ['1.9.0', false],
  ['1.09.0', false],
  ['1.8.99', false],
])('version 1.9.0 is offered %s: %s', async (version, isOffered) => {
  expect((await open({ version }).checkForUpdates()) !== null).toBe(isOffered)
})

it.each([
  { version: '2' },
  { installer: { ...installer, name: '../Setup.exe' } },
  { installer: { ...installer, name: '//elsewhere.invalid/Setup.exe' } },
  { installer: { ...installer, name: 'Setup.bat' } },
  { installer: { ...installer, sha512: '' } },
  { installer: { ...installer, sizeBytes: 0 } },
])('refuses a feed with %j', async (feed) => {
  await expect(open(feed).checkForUpdates()).rejects.toThrow()
})

it('asks no feed without HTTPS, and reads none without end', async () => {
  await expect(open({}, { feedUrl: 'http://a.invalid/' }).checkForUpdates()).rejects.toThrow(
    'https',
  )
  await expect(open({ releaseNotes: 'x'.repeat(2e6) }).checkForUpdates()).rejects.toThrow('超过')
})

it('keeps nothing of a download that is longer than announced', async () => {
  const updater = open({}, { served: `${INSTALLER}more` })
  await updater.checkForUpdates()
  await expect(updater.downloadUpdate(() => {})).rejects.toThrow('超过')
  expect(readdirSync(updater.folder)).toEqual([])
})

it('runs no installer that was changed after its download, and clears it away', async () => {
  const updater = open({})
  await updater.checkForUpdates()
  await updater.downloadUpdate(() => {})
  const path = join(updater.folder, installer.name)
  appendFileSync(path, 'exit')
  await expect(updater.quitAndInstall()).rejects.toThrow('校验值不符')
  await updater.checkForUpdates()
  expect([updater.ends, existsSync(path)]).toEqual([[], false])
})
