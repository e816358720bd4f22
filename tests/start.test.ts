import { existsSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { describe, expect, it, vi } from 'vitest'
import { findBrowser } from '@shell/findBrowser.mjs'
import { pressCtrl, shownFile } from './harness/mainWindow'
import { writeProject } from './harness/projectFiles'
import { scratchFolder } from '@/testing/scratchFolder'
import { startProgram } from './harness/startProgram'
import { useProgram } from './harness/useProgram'

/** A browser that waits to be let go: until then no page can be ready. */
function holdBrowser() {
  const command = join(scratchFolder(), 'browser.sh')
  const script = `#!/bin/sh
touch "$0.asked"
until [ -e "$0.free" ]; do sleep 0.02; done
exec '${findBrowser()}' "$@"
`
  writeFileSync(command, script, { mode: 0o755 })
  return {
    command,
    asked: () => vi.waitUntil(() => existsSync(`${command}.asked`), 30_000),
    letGo: () => writeFileSync(`${command}.free`, ''),
  }
}

describe('starting and closing', () => {
  it('takes a missing file as an empty start, then the files that came before the page in order', async () => {
    const dataFolder = scratchFolder()
    const [lastTime, ...files] = ['昨天.bvkp', '甲.bvkp', 'b.bvkp'].map((name) =>
      writeProject(dataFolder, name, [name]),
    )
    writeFileSync(join(dataFolder, 'config.json'), JSON.stringify({ lastOpenedFile: lastTime }))
    const browser = holdBrowser()
    const program = useProgram({
      dataFolder,
      files: ['none.BVKP'],
      env: { VELMORA_BROWSER: browser.command },
    })
    await browser.asked()
    for (const file of files) {
      expect(await startProgram({ dataFolder, files: [file] }).ended).toBe(0)
    }
    browser.letGo()

    const page = await program.mainPage()
    await shownFile(page, 'b.bvkp')
    const recentFiles = () => page.evaluate(() => api.store.get('recentFiles'))
    await vi.waitFor(async () => expect(await recentFiles()).toEqual(files.toReversed()), 10_000)
  })

  it('closes a saved project without a question', async () => {
    const program = useProgram()
    await shownFile(await program.mainPage(), '未命名.bvkp')
    await program.closeMainWindow()
    expect(await program.ended).toBe(0)
    expect(program.dialogs.count).toBe(0)
  })

  it('offers to load a crashed page again, which then takes the files that came meanwhile', async () => {
    const program = useProgram()
    const page = await program.mainPage()
    await shownFile(page, '未命名.bvkp')
    const devtools = await page.createCDPSession()
    devtools.send('Page.crash').catch(() => {})
    const box = await program.dialogs.next()
    const file = join(program.dataFolder, 'late.bvkp')
    writeFileSync(file, '{}')
    await startProgram({ dataFolder: program.dataFolder, files: [file] }).ended
    expect(box.options).toMatchObject({ title: '界面出错了', buttons: ['重新载入', '关闭软件'] })
    box.click('重新载入')
    await shownFile(await program.mainPage(), 'late.bvkp')
  })
})

describe('the api of a page', () => {
  it('refuses dangerous settings keys and every request of an iframe', async () => {
    const page = await useProgram().mainPage()
    const answers = await page.evaluate(async () => {
      const messageOf = (error: unknown) => (error as Error).message
      const dangerous = await api.store.set('preferences.__proto__.x', 1).catch(messageOf)
      const frame = document.createElement('iframe')
      document.body.append(frame)
      const inner = frame.contentWindow as (Window & { api?: typeof api }) | null
      const framed = await inner?.api?.store.get('preferences').then(() => 'served', messageOf)
      return { dangerous, framed }
    })
    expect(answers).toEqual({
      dangerous: '配置项 key 不在白名单内：preferences.__proto__.x',
      framed: '仅主窗口与预览窗口可使用此功能',
    })
  })
})

it('says that the browser could not open the preview, and opens it at the next try', async () => {
  const command = join(scratchFolder(), 'browser.sh')
  const script = `#!/bin/sh
[ -e "$0.broken" ] && exit 1
exec '${findBrowser()}' "$@"
`
  writeFileSync(command, script, { mode: 0o755 })
  const program = useProgram({ env: { VELMORA_BROWSER: command } })
  const page = await program.mainPage()
  await shownFile(page, '未命名.bvkp')

  writeFileSync(`${command}.broken`, '')
  await pressCtrl(page, 'p')
  await page.waitForSelector('::-p-text(打印预览窗口没有打开)')
  rmSync(`${command}.broken`)
  await pressCtrl(page, 'p')
  await program.previewPage()
})
