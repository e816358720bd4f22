import { spawn } from 'node:child_process'
import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { expect, it, onTestFinished } from 'vitest'
import { scene } from '@/config/scene'
import { scratchFolder } from '@/testing/scratchFolder'
import { firstCell, shownFile } from '../harness/mainWindow'
import { writeProject } from '../harness/projectFiles'
import { clickCell } from '../harness/sheet'
import { useProgram } from '../harness/useProgram'
import { activeWindow, eventually, titleOf, useWindowManager, xdotool } from './realDesktop'

useWindowManager()

/** As the system's own question before a log-out does. */
async function takeKeyboard() {
  const title = 'Log out?'
  const question = spawn('zenity', ['--question', `--title=${title}`], { stdio: 'ignore' })
  onTestFinished(() => void question.kill())
  await eventually(() => titleOf(activeWindow() ?? '') === title)
}

it.each([
  // The browser hears it too, and takes the page along before that can answer.
  { signal: 'SIGTERM', isAway: true },
  { signal: 'SIGHUP', isAway: true },
  { signal: 'SIGINT', isAway: false },
] as const)(
  'what was being typed is there again after a session that ended with $signal',
  async ({ signal, isAway }) => {
    const dataFolder = scratchFolder()
    const path = writeProject(dataFolder, '吊牌.bvkp', ['甲'])
    const program = useProgram({ dataFolder, files: [path] })
    const page = await program.mainPage()
    await shownFile(page, '吊牌.bvkp')
    await clickCell(page, 'A', 2)
    xdotool('key', '7')
    await page.waitForFunction('document.activeElement.value === "7"')
    if (isAway) {
      await takeKeyboard()
      await eventually(() => existsSync(join(dataFolder, '.吊牌.bvkp.autosave')))
    }
    program.endSession(signal)
    expect(await program.ended).toBe(0)

    const next = useProgram({ dataFolder })
    const offer = await next.dialogs.next()
    expect(offer.options.message).toBe(scene.recoveryQuestion)
    offer.click(scene.recover)
    const nextPage = await next.mainPage()
    await shownFile(nextPage, '吊牌.bvkp *')
    expect(await firstCell(nextPage)).toBe('7')
  },
)
