import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, it, vi } from 'vitest'
import { scene } from '@/config/scene'
import { orderProject } from '@/testing/orderProject'
import { scratchFolder } from '@/testing/scratchFolder'
import { MOCK_IDS } from '@main/services/cloud/demo/fixtures/fixedValues'
import { signIn } from '../cloud/cloudSteps'
import { useCloud, useSignedInProgram } from '../cloud/liveCloud'
import {
  chooseCloudMenu,
  openTaskRow,
  roleGone,
  roleText,
  typeInRole,
} from '../harness/cloudScreens'
import { clickRole } from '../harness/controlBar'
import { shownFile } from '../harness/mainWindow'
import { clickMenuEntry } from '../harness/menus'
import { usePrintPoint } from '../workingCopies/printPoint'
import { chooseOption, tickPoint } from './officeScreens'

vi.setConfig({ testTimeout: 240_000 })

it('orders of three customers, published again from stored versions, are found by their names', async () => {
  const cloud = await useCloud()
  const { start, printed } = await usePrintPoint(cloud)
  const folder = scratchFolder()
  const customers = ['甲公司', '乙公司', '丙公司']
  // An import gives every table the same name, and few people rename a template.
  const files = customers.map((name, index) => {
    const path = join(folder, `${name}.bvkp`)
    const project = orderProject([['羽绒服', `SKU-${index + 1}`, String(index + 1)]])
    writeFileSync(path, JSON.stringify(project))
    return path
  })
  const { program, page } = await useSignedInProgram(cloud, 'brenvik-admin', { files: [files[0]!] })
  for (const [index, path] of files.entries()) {
    if (index > 0) {
      await clickMenuEntry(page, 'openProject')
      ;(await program.dialogs.next()).pick(path)
    }
    await shownFile(page, `${customers[index]}.bvkp`)
    await chooseCloudMenu(page, 'cloudPublish')
    await tickPoint(page, MOCK_IDS.factoryB)
    await clickRole(page, 'cloud-publish-submit')
    await roleText(page, 'cloud-publish-success')
    await clickRole(page, 'cloud-publish-cancel')
    await roleGone(page, 'cloud-publish-dialog')
  }

  const rights = { 'library.edit': false, 'library.publish_version': false }
  cloud.changeRights('brenvik-design', rights)
  const colleague = await useSignedInProgram(cloud, 'brenvik-design')
  await chooseCloudMenu(colleague.page, 'cloudPublish')
  await typeInRole(colleague.page, 'cloud-publish-name', '乙公司补单')
  await chooseOption(colleague.page, 'cloud-version-dataset', '乙公司')
  await chooseOption(colleague.page, 'cloud-version-template', '吊牌')
  await chooseOption(colleague.page, 'cloud-version-template-version', '· 乙公司')
  await tickPoint(colleague.page, MOCK_IDS.factoryA)
  await clickRole(colleague.page, 'cloud-publish-submit')
  expect(await roleText(colleague.page, 'cloud-publish-success')).toBe(
    scene.cloud.publish.success(1),
  )

  const point = await start()
  await signIn(point.api.cloud, cloud, 'brenvik-print')
  await chooseCloudMenu(point.page, 'cloudTasks')
  await openTaskRow(point.page, '乙公司补单')
  await clickRole(point.page, 'start-print')
  expect(await printed()).toEqual(['SKU-2 PRINT 1,2'])
})
