import { expect, it, onTestFinished } from 'vitest'
import { scene } from '@/config/scene'
import { scratchFolder } from '@/testing/scratchFolder'
import { projectInPage, shownFile, writeBackup } from './harness/mainWindow'
import { writeProject } from './harness/projectFiles'
import { typeInCell } from './harness/sheet'
import { startProgram } from './harness/startProgram'
import { useProgram } from './harness/useProgram'

it('keeps the work of a program that died from a colleague who opens the file', async () => {
  const path = writeProject(scratchFolder(), '吊牌.bvkp', ['甲', '乙'])
  const dataFolder = scratchFolder()
  const mine = startProgram({ dataFolder, files: [path] })
  onTestFinished(() => mine.killHard())
  const page = await mine.mainPage()
  await shownFile(page, '吊牌.bvkp')
  await typeInCell(page, 'A', 2, 'B')
  expect(await writeBackup(page)).toBe(true)
  await mine.killHard()

  const colleague = useProgram({ files: [path] })
  const theirPage = await colleague.mainPage()
  await shownFile(theirPage, '吊牌.bvkp')
  await typeInCell(theirPage, 'A', 3, 'C')
  expect(await writeBackup(theirPage)).toBe(true)
  await colleague.closeMainWindow()
  ;(await colleague.dialogs.next()).click(scene.discard)
  expect(await colleague.ended).toBe(0)

  const again = useProgram({ dataFolder })
  ;(await again.dialogs.next()).click(scene.recover)
  const myPage = await again.mainPage()
  await shownFile(myPage, '吊牌.bvkp *')
  const { rows } = (await projectInPage(myPage)).sheet
  expect(rows.map(({ cells }) => cells[0])).toEqual(['B', '乙'])
})
