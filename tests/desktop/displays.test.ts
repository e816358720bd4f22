import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, it } from 'vitest'
import { scratchFolder } from '@/testing/scratchFolder'
import { pressCtrl, shownFile } from '../harness/mainWindow'
import { pressCloseButton, windowClosed } from '../harness/previewWindow'
import { useProgram } from '../harness/useProgram'
import { BROWSER } from './plainProgram'

/** A desktop inside the browser, which gains and loses displays on request. */
const DESKTOP = '--ozone-platform=headless --ozone-override-screen-size=1600,900'
const SECOND = { left: 1600, top: 0, width: 1600, height: 900 }

it('opens the preview on the displays that there are then', async () => {
  const dataFolder = scratchFolder()
  const browser = join(dataFolder, 'browser.sh')
  writeFileSync(browser, `#!/bin/sh\n${BROWSER} ${DESKTOP}\n`, { mode: 0o755 })
  const preview = { x: 1700, y: 20, width: 1100, height: 800 }
  const settings = { hasLaunched: true, windowState: { preview } }
  writeFileSync(join(dataFolder, 'config.json'), JSON.stringify(settings))
  const program = useProgram({ dataFolder, env: { VELMORA_BROWSER: browser } })
  const main = await program.mainPage()
  await shownFile(main, '未命名.bvkp')
  const desktop = await main.createCDPSession()

  async function opensAt(left: number, top: number) {
    await pressCtrl(main, 'p')
    const page = await program.previewPage()
    const session = await page.createCDPSession()
    const place = async () => (await session.send('Browser.getWindowForTarget')).bounds
    await expect.poll(place).toMatchObject({ left, top })
    const closed = windowClosed(page)
    await pressCloseButton(page)
    await closed
  }
  // Its window has the keyboard all the time.
  const { screenInfo } = await desktop.send('Emulation.addScreen', SECOND)
  await opensAt(1700, 20)
  await desktop.send('Emulation.removeScreen', { screenId: screenInfo.id })
  await opensAt(250, 50)
})
