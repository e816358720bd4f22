/*
 * Prints from the running program, takes something away while the first batch is held, and counts
 * the batches that leave. A client in the test's process plays the office: it publishes the work
 * and withdraws it, while the program learns of both by syncing. The spooler gate fixes the
 * moment, so the withdrawal falls between the first batch and the second at any speed. All cases
 * of one place share a program, a gate and an account, so each case has to put back what it
 * changed.
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { expect, it, vi } from 'vitest'
import { orderProject } from '@/testing/orderProject'
import { clickRole } from '../harness/controlBar'
import { openFileName } from '../harness/mainWindow'
import { openPreview, pressCloseButton, windowClosed } from '../harness/previewWindow'
import { usePrintPoint } from '../workingCopies/printPoint'
import { distributionRequest, signIn, syncFully, taskRequest, valueOf } from './cloudSteps'
import { goOn, jobEnded, OPERATOR, projectOf } from './midJobChanges'
import { apiOf } from './pageApi'
import { useSignedInClient, type TestClient } from './useClient'

const KINDS = ['task', 'shared', 'file'] as const
type Kind = (typeof KINDS)[number]

interface Case {
  /** What prints. */
  job: Kind
  /** What the main window has gone on to. Null: nothing else. */
  view: Kind | null
  /** What the office takes away in mid-job. */
  gone: 'job' | 'view' | 'right'
}

/**
 * Of 36 combinations 26 remain. A file on disk cannot be withdrawn, nor can a view that is not
 * there; a lost right is possible with all of them.
 */
const EVERY_CASE = KINDS.flatMap((job) =>
  [...KINDS, null].flatMap((view) =>
    (['job', 'view', 'right'] as const).map((gone): Case => ({ job, view, gone })),
  ),
).filter(({ job, view, gone }) => {
  const taken = { job, view, right: 'right' }[gone]
  return taken !== 'file' && taken !== null
})
/**
 * In this order they expect 1, 3 and 3 batches. In the first, job and view are two different
 * tasks, so the job must end although the task on screen stays valid.
 */
const STRONGEST: Case[] = [
  { job: 'task', view: 'task', gone: 'job' },
  { job: 'task', view: 'shared', gone: 'view' },
  { job: 'file', view: 'task', gone: 'right' },
]
const EVERY_PLACE = (['brenvik', 'norlune'] as const).flatMap((brand) =>
  (['direct', 'preview'] as const).map((from) => ({ brand, from })),
)
const STRONGEST_PLACES = [
  { brand: 'norlune', from: 'direct' },
  { brand: 'brenvik', from: 'preview' },
] as const
// All of them: EVERY_CASE=1 npx vitest run tests/cloud/withdrawnJobs.test.ts
const [places, cases] = process.env.EVERY_CASE
  ? [EVERY_PLACE, EVERY_CASE]
  : [STRONGEST_PLACES, STRONGEST]

// One test runs all the cases of its place, so the limit grows with them: three cases get nine
// minutes.
vi.setConfig({ testTimeout: 180_000 * cases.length })

/**
 * A quantity of 25 in batches of 10 leaves as 10, 10 and 5.
 */
const BATCHES = 3

it.each(places)(
  'a withdrawal ends the job that it concerns, and no other ($brand, $from)',
  async ({ brand, from }) => {
    const { cloud, client: office } = await useSignedInClient('brenvik-admin')
    const preferences = { printBatchSize: 10 }
    const point = await usePrintPoint(cloud, brand === 'norlune' ? brand : undefined, preferences)
    const program = point.launch()
    void goOn(program)
    const page = await program.mainPage()
    await openFileName(page)
    const api = apiOf(page)
    await signIn(api.cloud, cloud, OPERATOR)

    /** Answers how many batches have left. */
    async function batchesOf({ job, view, gone }: Case): Promise<number> {
      const printed = await publish(office, job, point.desktop, brand)
      const viewed = view && (await publish(office, view, point.desktop, brand))
      await syncFully(api.cloud)
      await printed.open(page)
      const preview = from === 'preview' ? await openPreview(program, page) : null
      // The gate counts on through all cases, so only the difference belongs to this one.
      const before = point.gate.batchCount()
      await clickRole(preview ?? page, preview ? 'preview-start-print' : 'start-print')
      // Returns once the first batch stands at the gate. It is already counted, which is why a job
      // that ends here still scores 1.
      const letPass = await point.gate.nextBatch()
      await viewed?.open(page)
      if (gone === 'right') cloud.changeRights(OPERATOR, { 'print.print': false })
      else await { job: printed, view: viewed }[gone]?.withdraw()
      // Must finish while the batch is held, or the program could send the next one before it
      // hears of the withdrawal.
      await syncFully(api.cloud)

      // Open the gate for good before releasing the batch that waits; the other way round, the
      // next batch could stop at a gate that nobody opens.
      point.gate.letAllPass()
      await letPass()
      await jobEnded(point.dataFolder)
      // Only after the job has ended, or its remaining batches would be held. The next case needs
      // its first batch stopped again.
      point.gate.holdAgain()
      // Harmless where the right was not taken; the sync at the start of the next case brings it
      // to the program.
      cloud.changeRights(OPERATOR, { 'print.print': true })
      if (preview) await Promise.all([windowClosed(preview), pressCloseButton(preview)])
      return point.gate.batchCount() - before
    }

    // Collected and compared in one go, so that a failure shows the results of all cases.
    const found: object[] = []
    for (const each of cases) {
      found.push({ ...each, batches: await batchesOf(each) })
      if (process.env.EVERY_CASE) console.log(brand, from, JSON.stringify(found.at(-1)))
    }
    // Withdrawing what is merely on view never ends a job, and a lost right does not touch a job
    // printed from a file.
    const isConcerned = ({ job, gone }: Case) =>
      gone === 'job' || (gone === 'right' && job !== 'file')
    expect(found).toEqual(
      cases.map((each) => ({ ...each, batches: isConcerned(each) ? 1 : BATCHES })),
    )
  },
)

/**
 * Keeps names and file paths apart across cases, as in `task 1` and `shared 2`.
 */
let count = 0

async function publish(
  office: TestClient,
  kind: Kind,
  folder: string,
  brand: 'brenvik' | 'norlune',
) {
  const project = orderProject([['吊牌', 'SKU', '25']])
  const name = `${kind} ${++count}`
  if (kind === 'task') {
    const { id } = valueOf(await office.publish(taskRequest(project, { name }))).task
    return {
      // The inner function runs in the page and cannot see variables from here, so the id is
      // passed as an argument.
      open: async (page: Page) =>
        (await projectOf(page)).evaluate((store, task) => store.openCloudTask(task), id),
      withdraw: () => office.revokeTask(id),
    }
  }
  if (kind === 'shared') {
    const request = distributionRequest(project, name)
    const { id } = valueOf(await office.distributions.create(request)).distribution
    return {
      open: async (page: Page) =>
        (await projectOf(page)).evaluate(
          (store, shared) => store.openCloudDistribution(shared),
          id,
        ),
      withdraw: () => office.distributions.setStatus(id, 'disabled'),
    }
  }
  const path = join(folder, `${name}.${brand === 'norlune' ? 'nrlp' : 'bvkp'}`)
  // Else the program asks which shared template it belongs to.
  const sharedLink = { version: 1, keepLocal: true }
  writeFileSync(path, JSON.stringify({ ...project, sharedLink }))
  return {
    open: async (page: Page) =>
      (await projectOf(page)).evaluate((store, file) => store.openProject(file), path),
    // Nothing to take back: the file is unknown to the service, and the list of cases never asks
    // for it.
    withdraw: async () => {},
  }
}
