import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { describe, expect, it } from 'vitest'
import { startProgram } from './harness/startProgram'
import { useProgram } from './harness/useProgram'

describe('starting and closing', () => {
  it('takes a missing file as an empty start, then every later file in order', async () => {
    const program = useProgram({ files: ['none.BVKP'] })
    const page = await program.mainPage()
    const files = ['甲.bvkp', 'b.bvkp'].map((name) => join(program.dataFolder, name))
    for (const file of files) {
      writeFileSync(file, '{}')
      const second = startProgram({ dataFolder: program.dataFolder, files: [file] })
      expect(await second.ended).toBe(0)
    }
    const received = await page.evaluate(async () => {
      const paths: (string | null)[] = []
      api.window.onOpenFileRequested((request) => paths.push(request.path))
      const first = await api.window.takeOpenFileRequest()
      await api.window.projectReady()
      await api.system.getInfo()
      return { first, paths }
    })
    expect(received).toEqual({ first: { path: null, startEmpty: true }, paths: files })
  })

  it('asks the page before it closes, and waits for the answer', async () => {
    const program = useProgram()
    const page = await program.mainPage()
    await page.evaluate(async () => {
      await api.window.projectReady()
      const asked = new Promise<void>((resolve) => void api.window.onCloseRequested(resolve))
      await api.window.close('main')
      await asked
    })
    await page.evaluate(() => void api.window.completeClose()).catch(() => {})
    expect(await program.ended).toBe(0)
  })

  it('offers to load a crashed page again, which then takes the files that came meanwhile', async () => {
    const program = useProgram()
    const page = await program.mainPage()
    await page.evaluate(() => api.window.projectReady())
    const devtools = await page.createCDPSession()
    devtools.send('Page.crash').catch(() => {})
    const box = await program.dialogs.next()
    const file = join(program.dataFolder, 'late.bvkp')
    writeFileSync(file, '{}')
    await startProgram({ dataFolder: program.dataFolder, files: [file] }).ended
    expect(box.options).toMatchObject({ title: '界面出错了', buttons: ['重新载入', '关闭软件'] })
    box.click('重新载入')
    const reloaded = await program.mainPage()
    expect(await reloaded.evaluate(() => api.window.takeOpenFileRequest())).toEqual({
      path: file,
      startEmpty: false,
    })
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
