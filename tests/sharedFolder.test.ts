import { expect, it, onTestFinished } from 'vitest'
import { scene } from '@/config/scene'
import { scratchFolder } from '@/testing/scratchFolder'
import { firstCell, shownFile, writeBackup } from './harness/mainWindow'
import { writeProject } from './harness/projectFiles'
import { typeInCell } from './harness/sheet'
import { startProgram } from './harness/startProgram'
import { useProgram } from './harness/useProgram'

/** The clock of a computer is never quite that of its neighbour. */
const FAST_CLOCK = `
  const { now } = Date
  Date.now = () => now() + 600_000
`

it('keeps the work of a program that died from a colleague who does without it', async () => {
  const path = writeProject(scratchFolder(), '吊牌.bvkp', ['甲'])
  const dataFolder = scratchFolder()
  const mine = startProgram({ dataFolder, files: [path], env: { USER: '小王' } })
  onTestFinished(() => mine.killHard())
  const page = await mine.mainPage()
  await shownFile(page, '吊牌.bvkp')
  await typeInCell(page, 'A', 2, 'B')
  expect(await writeBackup(page)).toBe(true)
  await mine.killHard()

  const importing = `--import=data:text/javascript,${encodeURIComponent(FAST_CLOCK)}`
  const colleague = useProgram({ files: [path], env: { NODE_OPTIONS: importing } })
  const offer = await colleague.dialogs.next()
  expect(offer.options).toMatchObject({
    message: scene.recoveryQuestion,
    detail: expect.stringContaining('小王'),
  })
  offer.click(scene.abandon)
  const theirPage = await colleague.mainPage()
  await shownFile(theirPage, '吊牌.bvkp')
  expect(await firstCell(theirPage)).toBe('甲')

  const again = useProgram({ dataFolder })
  const recovery = await again.dialogs.next()
  expect(recovery.options.detail).toBeUndefined()
  recovery.click(scene.recover)
  const myPage = await again.mainPage()
  await shownFile(myPage, '吊牌.bvkp *')
  expect(await firstCell(myPage)).toBe('B')
})
