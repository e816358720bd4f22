import { EventEmitter, once } from 'node:events'
import { setTimeout as delay } from 'node:timers/promises'
import { expect, it } from 'vitest'
import { scratchFolder } from '@/testing/scratchFolder'
import type { Api } from '@bridge/api'
import {
  distributionRequest,
  printRecord,
  revisionRequest,
  sampleProject,
  signIn,
  syncFully,
  taskRequest,
  valueOf,
} from './cloudSteps'
import { useCloud, useLiveProgram } from './liveCloud'
import type { Fault } from './standIn/faults'
import { useClient } from './useClient'

// Now and then by hand: KILLS=100 npx vitest run tests/cloud/liveKills.test.ts
const kills = Number(process.env.KILLS ?? 4)
const ROUND_TIMEOUT_MS = 60_000
const PRINTER = 'brenvik-print'

/** What the program is busy with when it dies: the request that has just reached the service. */
const MOMENTS = ['queueing', 'reportPrintRecords', 'fileDownload', 'refresh'] as const

it(
  'every confirmed record is counted once, and no half package opens',
  { timeout: (kills + 1) * ROUND_TIMEOUT_MS },
  async () => {
    const cloud = await useCloud()
    const office = useClient(cloud)
    /** Anew for each use, and without a sync: the faults are meant for the print point. */
    const wakeOffice = () => signIn(office, cloud, 'brenvik-admin').then(office.dispose)
    await wakeOffice()
    const dataFolder = scratchFolder()
    const project = sampleProject()
    const taskId = valueOf(await office.publish(taskRequest(project))).task.id
    const distributionId = valueOf(await office.distributions.create(distributionRequest(project)))
      .distribution.id
    const confirmed: string[] = []
    let revision = 1

    /** Large enough to be caught on its way to the disk. */
    async function publishNext() {
      await wakeOffice()
      const rows = Array.from({ length: 2000 }, (_, index) => ({
        ...project.sheet.rows[0]!,
        id: `${revision + 1}:${index}`,
      }))
      const next = { ...project, sheet: { ...project.sheet, rows } }
      valueOf(await office.publish(taskRequest(next, { existingTaskId: taskId })))
      valueOf(
        await office.distributions.publishRevision(
          distributionId,
          revisionRequest(next, revision++),
        ),
      )
    }

    /** Offline first: what the last kill has left must be whole, or not open. */
    async function restart(isFirst: boolean) {
      const outage = cloud.goOffline()
      const live = await useLiveProgram(cloud, { dataFolder })
      if (!isFirst) await openBoth(live.api)
      outage.end()
      if ((await syncFully(live.api.cloud)).connection !== 'online')
        await signIn(live.api.cloud, cloud, PRINTER)
      expect(await openBoth(live.api)).toEqual([revision, revision])
      return live
    }

    async function openBoth(api: Api) {
      const opened = [
        valueOf(await api.cloud.openTask(taskId)),
        valueOf(await api.cloud.distributions.openShared(distributionId)),
      ]
      for (const { manifest, templateText, datasetText } of opened) {
        const published = [manifest.template, manifest.dataset].map(({ versionId }) =>
          cloud.team.contents.get(versionId),
        )
        expect([templateText === published[0], datasetText === published[1]]).toEqual([true, true])
      }
      return opened.map(({ manifest }) => manifest.revision)
    }

    async function queueUntilKilled(api: Api, queued: () => void) {
      for (let count = 0; count < 500; count++) {
        const record = printRecord(count % 2 ? { taskId } : { distributionId })
        const answer = await api.cloud.enqueuePrintRecord(record).catch(() => null)
        if (!answer) return
        valueOf(answer)
        confirmed.push(record.id)
        queued()
      }
    }

    for (let round = 0; round < kills; round++) {
      const moment = MOMENTS[round % MOMENTS.length]!
      const lap = Math.floor(round / MOMENTS.length)
      const { program, api } = await restart(round === 0)
      if (moment === 'fileDownload') await publishNext()
      // Every other lap the work is done and its answer lost, once or for good.
      const fault: Fault =
        lap % 2 ? {} : { cut: lap % 4 ? 'before' : 'after', times: lap % 3 ? 1 : undefined }
      const disturbance = cloud.disturb(
        moment === 'queueing' ? 'reportPrintRecords' : moment,
        fault,
      )
      if (moment === 'refresh') cloud.logins.expireAccessTokens()
      const progress = new EventEmitter()
      const firstQueued = once(progress, 'queued')
      const work = [
        queueUntilKilled(api, () => progress.emit('queued')),
        moment === 'fileDownload' && api.cloud.syncNow().catch(() => {}),
      ]
      await Promise.all([firstQueued, moment !== 'queueing' && disturbance.reached])
      // Another step of the work each time.
      await delay((lap * lap) % 97)
      await program.killHard()
      await Promise.all(work)
      disturbance.end()
    }

    const { api } = await restart(kills === 0)
    expect((await syncFully(api.cloud)).pendingRecordsTotal).toBe(0)
    expect(confirmed.filter((id) => !cloud.team.records.has(id))).toEqual([])
    await wakeOffice()
    // A record that was written, but whose answer the kill took, may come on top.
    const { printedPieces } = valueOf(await office.getProgress(taskId))
    const { totalPieces } = valueOf(await office.distributions.getUsageSummary(distributionId))
    expect(printedPieces + totalPieces).toBe(cloud.team.records.size)
    expect(cloud.team.records.size - confirmed.length).toBeLessThanOrEqual(kills)
    if (process.env.KILLS)
      console.log({
        confirmed: confirmed.length,
        counted: cloud.team.records.size,
        logins: cloud.logins.all.filter(({ account }) => account.user.role === 'printer').length,
      })
  },
)
