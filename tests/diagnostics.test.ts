import { readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { basename, join } from 'node:path'
import { expect, it, onTestFinished } from 'vitest'
import { scratchFolder } from '@/testing/scratchFolder'
import { distributionRequest, printRecord, sampleProject, syncFully } from './cloud/cloudSteps'
import { taskRequest, valueOf } from './cloud/cloudSteps'
import { useCloud, useSignedInProgram, type LiveProgram } from './cloud/liveCloud'
import { statusNotice } from './harness/mainWindow'
import { clickMenuEntry } from './harness/menus'
import { writeProject } from './harness/projectFiles'
import { mountTinyDisk } from './tinyDisk'

async function exportReport({ program, page }: LiveProgram): Promise<string> {
  const path = join(scratchFolder(), '诊断.txt')
  await clickMenuEntry(page, 'exportDiagnostics')
  const dialog = await program.dialogs.next()
  expect(basename(dialog.options.defaultPath ?? '')).toMatch(
    /^Brenvik条码标签-诊断信息-\d{8}-\d{4}\.txt$/,
  )
  dialog.pick(path)
  await page.locator('[data-role="diagnostics-dismiss"]').click()
  return readFileSync(path, 'utf8')
}

const valuesOf = (report: string) =>
  Object.fromEntries(report.split('\n').map((line) => line.split(/：(.*)/).slice(0, 2)))

it('tells the true counts of a signed-in program, and none of its secrets', async () => {
  const cloud = await useCloud()
  const file = writeProject(scratchFolder(), '吊牌.bvkp', ['机密款号甲', '机密款号乙'])
  const [office, live] = await Promise.all([
    useSignedInProgram(cloud, 'brenvik-admin'),
    useSignedInProgram(cloud, 'brenvik-print', { files: [file] }),
  ])
  const { api, program, page } = live
  const admin = office.api.cloud
  const taskId = valueOf(await admin.publish(taskRequest(sampleProject()))).task.id
  const shared = valueOf(await admin.distributions.create(distributionRequest(sampleProject())))
  const distributionId = shared.distribution.id
  await syncFully(api.cloud)
  const sharedCount = valueOf(await api.cloud.distributions.listShared()).length
  cloud.goOffline()
  for (const content of [{ taskId }, { taskId }, { distributionId }]) {
    valueOf(await api.cloud.enqueuePrintRecord(printRecord(content)))
  }
  const { password = '' } = cloud.logins.account('brenvik-print')
  const deviceHashes = new Set(JSON.stringify(cloud.requests).match(/(?<="hash":")\w{64}/g))
  expect(deviceHashes.size).toBe(1)
  const detail = {
    accessToken: 'sécret1',
    body: JSON.stringify({ password }),
    at: [...deviceHashes],
  }
  await api.log.write('error', '云端同步失败 Bearer s3cret2 密码：sécret3', JSON.stringify(detail))

  // A printer with a local file open is asked which shared template that is.
  await page.locator('[data-role="claim-local-file"] button::-p-text(取消)').click()
  const report = await exportReport(live)
  expect(valuesOf(report)).toMatchObject({
    文件: file,
    数据行数: '2',
    是否登录: '是',
    账号名: 'brenvik-print',
    角色: '打印员',
    最后同步时间: expect.stringMatching(/^\d{4}-/),
    待上传记录数: '2',
    权限版本: expect.stringMatching(/^\d+$/),
    数据范围: expect.not.stringMatching(/^无$/),
    共享模板数量: String(sharedCount),
    待上传分发记录数: '1',
  })
  expect(sharedCount).toBeGreaterThan(0)
  expect(report).toMatch(/\n {2}[\d :.-]{23} 云端同步失败 \[令牌已隐藏\] 密码：\[已隐藏\]\n/)
  for (const secret of ['cret', '机密', password, ...deviceHashes]) {
    expect(report).not.toContain(secret)
  }

  const cloudFolder = join(program.dataFolder, 'cloud')
  const damage = (ending: string) => {
    for (const name of readdirSync(cloudFolder, { recursive: true, encoding: 'utf8' })) {
      if (name.endsWith(ending)) writeFileSync(join(cloudFolder, name), '{"version":1,')
    }
  }
  damage('.json')
  expect(valuesOf(await exportReport(live))).toMatchObject({ 是否登录: '是', 权限版本: '未记录' })
  damage('.bin')
  expect(valuesOf(await exportReport(live))).toMatchObject({ 是否登录: '否', 待上传记录数: '0' })

  const disk = mountTinyDisk({ isReadOnly: true })
  if (!disk) return
  onTestFinished(disk.remove)
  await clickMenuEntry(page, 'exportDiagnostics')
  ;(await program.dialogs.next()).pick(join(disk.folder, '诊断.txt'))
  await statusNotice(page, '磁盘空间不足')
})
