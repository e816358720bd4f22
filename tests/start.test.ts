import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { describe, expect, it } from 'vitest'
import { shownFile } from './harness/mainWindow'
import { startProgram } from './harness/startProgram'
import { useProgram } from './harness/useProgram'

describe('starting and closing', () => {
  it('takes a missing file as an empty start, then every later file in order', async () => {
    const program = useProgram({ files: ['none.BVKP'] })
    const page = await program.mainPage()
    await shownFile(page, '未命名.bvkp')
    const files = ['甲.bvkp', 'b.bvkp'].map((name) => join(program.dataFolder, name))
    for (const file of files) {
      writeFileSync(file, '{}')
      const second = startProgram({ dataFolder: program.dataFolder, files: [file] })
      expect(await second.ended).toBe(0)
    }
    await shownFile(page, 'b.bvkp')
    expect(await page.evaluate(() => api.store.get('recentFiles'))).toEqual(files.toReversed())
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
    expect(answers.dangerous).toBe('配置项 key 不在白名单内：preferences.__proto__.x')
    expect(answers.framed).not.toBe('served')
  })
})
