import { once } from 'node:events'
import { existsSync, mkdtempSync, readdirSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import type { ServerResponse } from 'node:http'
import { createServer } from 'node:https'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, it, onTestFinished, vi } from 'vitest'
import { scratchFolder } from '@/testing/scratchFolder'
import { norluneBrand as brand } from '@brands/norlune/brand'
import type { UpdateFeed } from '@shell/updater/updateFeed'
import { feedOf } from '../../scripts/packaging/makeRelease'
import { useCloud } from '../cloud/liveCloud'
import { apiOf } from '../cloud/pageApi'
import { activeWindow, eventually, stackedWindows, useWindowManager } from '../desktop/realDesktop'
import { xdotool } from '../desktop/realDesktop'
import { shownFile } from '../harness/mainWindow'
import { homeThatTrusts, issueCertificate } from '../harness/privateNetwork'
import { cellsOf, writeProject } from '../harness/projectFiles'
import { typeInCell } from '../harness/sheet'
import { mountTinyDisk } from '../tinyDisk'
import { packageForLinux, textOf, type PackagedProgram, type PackagedRun } from './linuxProgram'

vi.setConfig({ testTimeout: 180_000, hookTimeout: 300_000 })
useWindowManager()

type Answer = (response: ServerResponse) => unknown
interface Site {
  feed?: Answer
  installer?: Answer
}

const folder = mkdtempSync(join(tmpdir(), 'packaged-'))
const installerRuns = join(folder, 'installer-runs')
const script = `#!/bin/sh\necho "$1" >> ${installerRuns}\nexit\n`
const installer = Buffer.from(script.padEnd(3 * 2 ** 20, '#'))
const firstThird = installer.subarray(0, 2 ** 20)
/** Each program meets the site that has its name. */
const sites = new Map<string, Site>()
const server = createServer(issueCertificate(folder), (request, response) => {
  const site = sites.get(request.headers['user-agent'] ?? '')
  if (request.url === '/feed/latest.json') (site?.feed ?? feedWith({}))(response)
  else if (site?.installer && request.url?.startsWith('/feed/')) site.installer(response)
  else response.end(installer)
})
const feedWith = (change: Partial<UpdateFeed>): Answer => {
  return (response) => response.end(JSON.stringify({ ...feed, ...change }))
}
let feed: UpdateFeed
let origin: string
let program: PackagedProgram
let HOME: string

beforeAll(async () => {
  await once(server.listen(0, '127.0.0.1'), 'listening')
  origin = `https://127.0.0.1:${(server.address() as AddressInfo).port}`
  HOME = homeThatTrusts(folder)
  writeFileSync(join(folder, 'Setup.exe'), installer)
  feed = feedOf(brand, '1.10.0', join(folder, 'Setup.exe'))
  program = await packageForLinux(brand, folder, { version: '1.9.0', feedUrl: `${origin}/feed/` })
})
afterAll(async () => {
  server.close().closeAllConnections()
  await rm(folder, { recursive: true, force: true, maxRetries: 5 })
})

function start(name: string, site: Site, more: Partial<Parameters<typeof program.start>[0]> = {}) {
  sites.set(name, site)
  return program.start({ name, ...more, env: { HOME, ...more.env } })
}

const DIALOG = '[data-role="update-dialog"]'

async function shownNotice({ page }: PackagedRun, part: string): Promise<string> {
  const textOfDialog = (dialog: string) => document.querySelector<HTMLElement>(dialog)?.innerText
  return eventually(async () => {
    const text = (await page.evaluate(textOfDialog, DIALOG))?.replace(/\s+/g, ' ')
    return text?.includes(part) ? text : undefined
  })
}

const press = ({ page }: PackagedRun, button: string) =>
  page.locator(`${DIALOG} button::-p-text(${button})`).click()

async function answerSaveQuestion(run: PackagedRun, button: string) {
  const question = await run.pageAt('dialog.html')
  const closed = new Promise((resolve) => question.once('close', resolve))
  // Its window may be gone before the click is confirmed.
  void question
    .locator(`button::-p-text(${button})`)
    .click()
    .catch(() => {})
  await closed
}

it('offers a newer version, downloads it, and starts its installer after the last window', async () => {
  onTestFinished(() => rmSync(installerRuns, { force: true }))
  let download: ServerResponse | undefined
  const file = writeProject(scratchFolder(), '吊牌.nrlp', ['甲'])
  const site = { installer: (response: ServerResponse) => (download = response).write(firstThird) }
  const run = await start('good', site, { files: [file] })

  expect(await shownNotice(run, '立即更新')).toBe(
    `发现新版本 新版本 1.10.0 当前版本 1.9.0 这一版改了什么 ${brand.releaseNotes?.join(' ')} 更新包比较大，下载期间可以继续用软件，下载完再重启安装。 稍后再说 立即更新`,
  )
  expect(download).toBeUndefined()
  await press(run, '立即更新')
  expect(await shownNotice(run, '已下载 1.0 MB / 3.0 MB')).toContain('33%')
  await press(run, '后台下载')
  await typeInCell(run.page, 'A', 2, '7')
  await shownFile(run.page, '吊牌.nrlp *')
  download?.end(installer.subarray(firstThird.length))

  await shownNotice(run, '新版本已下载完成')
  await press(run, '立即重启安装')
  await answerSaveQuestion(run, '取消')
  await eventually(() => run.log().includes('已取消退出时安装新版本'))
  expect(existsSync(installerRuns)).toBe(false)

  await press(run, '立即重启安装')
  await answerSaveQuestion(run, '保存')
  expect(await run.ended).toBe(0)
  expect(cellsOf(file)).toEqual(['7'])
  expect(await eventually(() => textOf(installerRuns))).toBe('/UPDATE\n')
  expect(run.log()).toMatch(/全部窗口已关闭，退出应用\n.*退出并安装新版本\n$/)
})

/** Asks for what the dialog would not offer, and closes the program. */
async function expectNothingRuns(run: PackagedRun) {
  const api = apiOf(run.page)
  await api.update.download()
  await api.update.install()
  expect(await api.update.getStatus()).not.toMatchObject({ phase: 'ready' })
  await run.page.waitForSelector(DIALOG, { hidden: true })
  void api.window.close('main').catch(() => {})
  expect(await run.ended).toBe(0)
  expect(run.log()).not.toContain('退出并安装')
  expect(existsSync(installerRuns)).toBe(false)
}

// Side by side, since each waits its eight seconds.
it('runs nothing of a download that went wrong', async () => {
  const disk = mountTinyDisk()
  if (disk) onTestFinished(disk.remove)
  const changed = Buffer.from(installer).fill('!', 5000, 5001)
  const cases: Record<string, Answer> = {
    校验值不符: (response) => response.end(changed),
    'network error|Failed to fetch': (response) =>
      response.write(firstThird, () => response.destroy()),
    'Failed to fetch': (response) => response.writeHead(302, { location: '/Setup.exe' }).end(),
    ...(disk && { ENOSPC: (response) => response.end(installer) }),
  }
  await Promise.all(
    Object.entries(cases).map(async ([reason, answer], index) => {
      const run = await start(`download-${index}`, { installer: answer })
      const updates = join(run.dataFolder, 'updates')
      if (reason === 'ENOSPC') symlinkSync(disk!.folder, updates)
      await shownNotice(run, '立即更新')
      await press(run, '立即更新')
      expect(await shownNotice(run, '更新没有完成')).toContain('新版本没有下载完成')
      expect(run.log()).toMatch(new RegExp(`下载新版本失败 .*(${reason})`))
      expect(readdirSync(updates)).toEqual([])
      await press(run, '关闭')
      await expectNothingRuns(run)
    }),
  )
})

it('stays silent about a feed that offers nothing, and sends a portable one to the page', async () => {
  const elsewhere = { ...feed.installer, name: `${origin}/Setup.exe` }
  const cases: Record<string, Answer> = {
    '最新版本 1.8.99': feedWith({ version: '1.8.99' }),
    安装包不在更新地址之下: feedWith({ installer: elsewhere }),
    更新信息的格式不对: (response) => response.end('<html>请先登录酒店网络</html>'),
  }
  const silent = Object.entries(cases).map(async ([logged, answer], index) => {
    const run = await start(`feed-${index}`, { feed: answer })
    await eventually(() => run.log().includes(logged))
    await expectNothingRuns(run)
  })
  const portable = start('portable', {}, { isPortable: true }).then(async (run) => {
    expect(await shownNotice(run, '免安装版')).toMatch(/稍后再说 打开下载页$/)
    await press(run, '打开下载页')
    expect(await eventually(run.openedAddress)).toBe(brand.updateFeed.downloadPageUrl)
    await expectNothingRuns(run)
  })
  await Promise.all([...silent, portable])
})

it('listens to nothing that is meant for developers', async () => {
  await eventually(() => stackedWindows().length === 0)
  const [cloud, planted] = [await useCloud(), scratchFolder()]
  const { password = '' } = cloud.passwords
  writeFileSync(join(planted, 'code.cjs'), 'process.exit(9)')
  const env = {
    NODE_OPTIONS: `--require ${join(planted, 'code.cjs')}`,
    VELMORA_HARNESS: '1',
    VELMORA_DATA_DIR: planted,
    VELMORA_PAGE_SERVER: cloud.url,
    VELMORA_CLOUD_URL: cloud.url,
    VELMORA_CLOUD_MOCK: '1',
    VELMORA_CLOUD_MOCK_PASSWORD: password,
    VELMORA_UPDATE_FEED_URL: `${origin}/elsewhere/`,
    // Its own cloud is nowhere, and is not even looked for.
    https_proxy: 'http://127.0.0.1:1',
  }
  const run = await start('developer', {}, { env })
  const login = { loginName: 'brenvik-admin', password: password, remember: false }
  expect(await apiOf(run.page).cloud.login(login)).toMatchObject({ code: 'NETWORK_OFFLINE' })

  await eventually(() => stackedWindows().length === 1 && activeWindow())
  await run.page.evaluate(() =>
    addEventListener('keyup', ({ key }) => (document.body.id = key), true),
  )
  xdotool('key', 'F12', 'ctrl+shift+i', 'ctrl+shift+j', 'ctrl+shift+c', 'F9')
  await run.page.waitForSelector('body#F9')
  await shownNotice(run, '立即更新')
  expect({
    windows: stackedWindows().length,
    tools: run.browser.targets().filter((target) => target.url().startsWith('devtools:')),
    cloudRequests: cloud.requests,
    messages: run.messages,
    planted: readdirSync(planted),
  }).toEqual({ windows: 1, tools: [], cloudRequests: [], messages: [], planted: ['code.cjs'] })
})
