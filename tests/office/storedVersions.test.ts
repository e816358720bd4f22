import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { expect, it, vi } from 'vitest'
import { orderProject } from '@/testing/orderProject'
import { scratchFolder } from '@/testing/scratchFolder'
import { MOCK_IDS } from '@main/services/cloud/demo/fixtures/fixedValues'
import { signIn } from '../cloud/cloudSteps'
import { useCloud, useSignedInProgram } from '../cloud/liveCloud'
import { chooseCloudMenu, openTaskRow, roleGone, roleText } from '../harness/cloudScreens'
import { clickRole, stripMessage } from '../harness/controlBar'
import { shownFile } from '../harness/mainWindow'
import { clickMenuEntry } from '../harness/menus'
import { usePrintPoint } from '../workingCopies/printPoint'
import { chooseOption, tickPoint } from './officeScreens'

vi.setConfig({ testTimeout: 240_000 })

/** In the dialog that is open, under the name that it proposes. */
async function publishTo(page: Page, pointId: string): Promise<void> {
  await tickPoint(page, pointId)
  await clickRole(page, 'cloud-publish-submit')
  await roleText(page, 'cloud-publish-success')
  await clickRole(page, 'cloud-publish-cancel')
  await roleGone(page, 'cloud-publish-dialog')
}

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
    await publishTo(page, MOCK_IDS.factoryB)
  }

  const rights = { 'library.edit': false, 'library.publish_version': false }
  cloud.changeRights('brenvik-design', rights)
  const { page: colleague } = await useSignedInProgram(cloud, 'brenvik-design')
  for (const name of customers) {
    await chooseCloudMenu(colleague, 'cloudPublish')
    await chooseOption(colleague, 'cloud-version-dataset', name)
    await chooseOption(colleague, 'cloud-version-template', '吊牌')
    await chooseOption(colleague, 'cloud-version-template-version', `· ${name}`)
    await publishTo(colleague, MOCK_IDS.factoryA)
  }

  const point = await start()
  await signIn(point.api.cloud, cloud, 'brenvik-print')
  for (const [index, name] of customers.entries()) {
    await chooseCloudMenu(point.page, 'cloudTasks')
    await openTaskRow(point.page, name)
    await clickRole(point.page, 'start-print')
    expect(await printed()).toEqual([`SKU-${index + 1} PRINT 1,${index + 1}`])
    await stripMessage(point.page, 'completed')
    await clickMenuEntry(point.page, 'saveProject')
    await shownFile(point.page, name)
  }
})
