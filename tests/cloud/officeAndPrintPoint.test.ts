import { readdirSync } from 'node:fs'
import { expect, it } from 'vitest'
import { buildTaskProject } from '@/core/cloudPackages/taskProject'
import type { Project } from '@/core/document/records'
import { scratchFolder } from '@/testing/scratchFolder'
import { fail } from '@bridge/cloud/cloudResult'
import { MOCK_IDS } from '@main/services/cloud/demo/fixtures/fixedValues'
import {
  distributionRequest,
  printRecord,
  sampleProject,
  syncFully,
  taskRequest,
  valueOf,
} from './cloudSteps'
import { useCloud, useLiveProgram, useSignedInProgram } from './liveCloud'

const PAGE_SIZE = { width: 40_000, height: 30_000 }

it('an office and a print point work together, also without a network', async () => {
  const cloud = await useCloud()
  const dataFolder = scratchFolder()
  const [office, first] = await Promise.all([
    useSignedInProgram(cloud, 'brenvik-admin'),
    useSignedInProgram(cloud, 'brenvik-print', { dataFolder }),
  ])
  const admin = office.api.cloud
  const project = sampleProject()
  const taskId = valueOf(await admin.publish(taskRequest(project))).task.id
  const distributionId = valueOf(await admin.distributions.create(distributionRequest(project)))
    .distribution.id
  // Has to finish before the outage, since the print point can fetch nothing afterwards.
  await syncFully(first.api.cloud)

  const outage = cloud.goOffline()
  // Killed without a proper end, so whatever the next start needs must already be on disk.
  await first.program.killHard()
  const { api } = await useLiveProgram(cloud, { dataFolder })
  expect(await syncFully(api.cloud)).toMatchObject({
    connection: 'offline',
    lastError: 'NETWORK_OFFLINE',
  })
  const shared = valueOf(await api.cloud.distributions.openShared(distributionId))
  const task = valueOf(await api.cloud.openTask(taskId))
  const received = [
    JSON.parse(shared.workingCopyText),
    buildTaskProject(task.manifest, task.templateText, task.datasetText, MOCK_IDS.printer),
  ]
  for (const copy of received) expect(printedContent(copy)).toEqual(printedContent(project))
  // The task gets 5 and 3 pieces, the shared template 40. That makes 3 waiting records now, and
  // totals of 8 and 40 once the network is back.
  for (const record of [
    printRecord({ taskId }, 5),
    printRecord({ taskId }, 3),
    printRecord({ distributionId }, 40),
  ]) {
    valueOf(await api.cloud.enqueuePrintRecord(record))
  }
  expect((await api.cloud.getState()).pendingRecords).toBe(3)

  outage.end()
  expect(await syncFully(api.cloud)).toMatchObject({ connection: 'online', pendingRecords: 0 })
  expect(valueOf(await admin.getProgress(taskId))).toMatchObject({
    printedPieces: 8,
    byUser: [{ userId: MOCK_IDS.printer, pieces: 8 }],
  })
  expect(valueOf(await admin.distributions.getUsageSummary(distributionId))).toMatchObject({
    totalPieces: 40,
  })

  // Checked before the task is revoked, so that the refusal below can be put down to the
  // revocation.
  expect((await api.cloud.getState()).printerPolicy).toMatchObject({
    canPrint: true,
    content: { taskId },
  })
  valueOf(await admin.revokeTask(taskId))
  // The print point hears of the revocation through this sync; printing is tried only after it.
  await syncFully(api.cloud)
  expect(await api.print.printRaster('<p>', 'TSC', PAGE_SIZE, [1])).toEqual({
    success: false,
    failureReason: '办公室已撤回这个任务，不能再打印。有疑问请联系办公室。',
    isForbidden: true,
  })
}, 120_000)

it('for somebody who never signs in there is no browser, request or folder of the cloud', async () => {
  const cloud = await useCloud()
  const { program, api } = await useLiveProgram(cloud)
  expect(await syncFully(api.cloud)).toMatchObject({
    mode: 'live',
    connection: 'logged_out',
    identity: { kind: 'none' },
  })
  expect(await api.cloud.listTasks()).toEqual(fail('NOT_LOGGED_IN'))
  expect(cloud.requests).toEqual([])
  expect(
    readdirSync(program.dataFolder).filter((name) => /cloud|http|secrets|machine/.test(name)),
  ).toEqual([])
})

function printedContent({ templates, sheet }: Project) {
  // Leaves out ids and names and compares only the first template's elements and the cells in row
  // order.
  return { elements: templates[0]?.elements, rows: sheet.rows.map(({ cells }) => cells) }
}
