import { spawn } from 'node:child_process'
import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { expect, it, vi } from 'vitest'
import { scene } from '@/config/scene'
import { scratchFolder } from '@/testing/scratchFolder'
import { browserPid } from '@shell/browser/testing/browserPid'
import { firstCell, pressCtrl, shownFile } from '../harness/mainWindow'
import { cellsOf, writeProject } from '../harness/projectFiles'
import { clickCell, typeInCell } from '../harness/sheet'
import type { RunningProgram } from '../harness/startProgram'
import { useProgram } from '../harness/useProgram'
import { activeWindow, eventually, titleOf, useWindowManager, xdotool } from './realDesktop'

useWindowManager()

type End = (program: RunningProgram, page: Page) => unknown

const ENDS: Record<string, End> = {
  async 'a log-out from a menu'(program) {
    const title = 'Log out?'
    const question = spawn('zenity', ['--question', `--title=${title}`], { stdio: 'ignore' })
    await eventually(() => titleOf(activeWindow() ?? '') === title)
    await eventually(() =>
      readdirSync(program.dataFolder).some((name) => /^\.吊牌.*autosave$/.test(name)),
    )
    question.kill()
    program.endSession('SIGTERM')
  },
  async 'a power button, while the keyboard is in the window'(program, page) {
    await letPageHandOver(page)
    program.endSession('SIGTERM')
  },
  'a closed terminal': (program) => program.endSession('SIGHUP'),
  'Ctrl+C': (program) => program.endSession('SIGINT'),
  async 'a log-out that has ended the browser first'(program, page) {
    await endBrowser(program, page)
    program.endSession('SIGTERM')
  },
  async 'an ended browser'(program, page) {
    const box = await endBrowser(program, page)
    box.click('关闭软件')
  },
}

/** Answers the question that comes then. */
async function endBrowser(program: RunningProgram, page: Page) {
  await letPageHandOver(page)
  process.kill(browserPid(join(program.dataFolder, 'browser')), 'SIGKILL')
  return program.dialogs.next()
}

/** Each second the page hands over what is finished. */
async function letPageHandOver(page: Page) {
  xdotool('key', 'Return')
  await page.evaluate(() => new Promise((resolve) => setTimeout(resolve, 2000)))
}

it('what was typed is there again, however the session ended', { timeout: 180_000 }, async () => {
  const dataFolder = scratchFolder()
  const path = writeProject(dataFolder, '吊牌.bvkp', ['0'])
  let program = useProgram({ dataFolder, files: [path] })
  let page = await program.mainPage()
  await shownFile(page, '吊牌.bvkp')
  for (const [index, [name, end]] of Object.entries(ENDS).entries()) {
    const text = `${index + 1}`
    await clickCell(page, 'A', 2)
    xdotool('key', text)
    await page.waitForFunction(`document.activeElement.value === "${text}"`)
    await end(program, page)
    expect([name, await program.ended]).toEqual([name, 0])

    // Who closes the program because its page has gone opens the file again by hand.
    program = useProgram({ dataFolder, files: name === 'an ended browser' ? [path] : [] })
    const offer = await program.dialogs.next()
    expect([name, offer.options.message]).toEqual([name, scene.recoveryQuestion])
    offer.click(scene.recover)
    page = await program.mainPage()
    await shownFile(page, '吊牌.bvkp *')
    expect([name, await firstCell(page)]).toEqual([name, text])
  }
})

it('a save under way comes to its end', { timeout: 120_000 }, async () => {
  const dataFolder = scratchFolder()
  // Long enough to be met while it is written.
  const path = writeProject(
    dataFolder,
    '吊牌.bvkp',
    Array<string>(20_000).fill('羽绒服'.repeat(200)),
  )
  const program = useProgram({ dataFolder, files: [path] })
  const page = await program.mainPage()
  await shownFile(page, '吊牌.bvkp')
  await typeInCell(page, 'A', 2, '衬衫')
  await pressCtrl(page, 's')
  await vi.waitUntil(() => readdirSync(dataFolder).some((name) => name.endsWith('.tmp')), {
    timeout: 10_000,
    interval: 1,
  })
  program.endSession('SIGTERM')
  expect([await program.ended, cellsOf(path)[0]]).toEqual([0, '衬衫'])
})
