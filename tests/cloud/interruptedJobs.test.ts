/*
 * Prints 25 numbered labels, makes one change while a batch is held back, then kills and restarts
 * the program and prints what is left. The labels are read from the raw bytes of the printer jobs,
 * so they show what was really put out. Their number is compared with the pieces in the project's
 * own log and in the records at the office, and the ids in both places must agree.
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { expect, it, vi } from 'vitest'
import type { PrintLog, Project } from '@/core/document/records'
import { orderProject } from '@/testing/orderProject'
import { clickRole, stripMessage } from '../harness/controlBar'
import { openFileName, projectInPage, storeOf } from '../harness/mainWindow'
import { openPreview } from '../harness/previewWindow'
import { usePrintPoint } from '../workingCopies/printPoint'
import { distributionRequest, signIn, syncFully, taskRequest, valueOf } from './cloudSteps'
import { CHANGES, goOn, jobEnded, OPERATOR, projectOf, REPLACEMENT } from './midJobChanges'
import { apiOf } from './pageApi'
import { recordsOf } from './standIn/teams'
import { useSignedInClient } from './useClient'

const WINDOWS = ['direct', 'preview'] as const
/**
 * Two brands, two windows and 18 changes give 72 cases. Closing the preview is among them even
 * where the main window prints; nothing happens then.
 */
const EVERY_WAY = (['brenvik', 'norlune'] as const).flatMap((brand) =>
  WINDOWS.flatMap((from) => Object.keys(CHANGES).map((change) => ({ brand, from, change }))),
)
const STRONGEST = /^(brenvik preview logout|norlune direct computer unbound)$/
// All of them take half an hour: EVERY_WAY=. npx vitest run tests/cloud/interruptedJobs.test.ts
// A part of them: EVERY_WAY='preview (login|logout)'
const wanted = process.env.EVERY_WAY ? new RegExp(process.env.EVERY_WAY) : STRONGEST
/**
 * A case is matched as one text such as 'norlune direct login lost', so a pattern can pick by
 * brand, window or change.
 */
const cases = EVERY_WAY.filter(({ brand, from, change }) =>
  wanted.test(`${brand} ${from} ${change}`),
)

vi.setConfig({ testTimeout: 600_000 })

const BATCH = 10
/** In three batches. */
const QUANTITIES = ['12', '0', '13']
/**
 * 12 + 0 + 13: the row with zero must give no label, and the cut after ten falls inside the first
 * row.
 */
const LABELS = 25

it.each(cases)('$change in mid-job loses and repeats no label ($brand, $from)', async (way) => {
  const { brand, from, change } = way
  const { cloud, client: office } = await useSignedInClient('brenvik-admin')
  const publish = async (name: string) =>
    valueOf(await office.publish(taskRequest(numberedProject(), { name }))).task.id
  const task = await publish('吊牌')
  const request = distributionRequest(numberedProject())
  const shared = valueOf(await office.distributions.create(request)).distribution.id
  const preferences = { printBatchSize: BATCH }
  const point = await usePrintPoint(cloud, brand === 'norlune' ? brand : undefined, preferences)
  const file = join(point.desktop, brand === 'norlune' ? 'own.nrlp' : 'own.bvkp')
  writeFileSync(file, JSON.stringify(numberedProject()))
  const next = { task: await publish('别的'), shared, file }

  async function start() {
    const program = point.launch()
    // Answers dialogs beside the test. It loops without end, so waiting for it here would block
    // the start.
    void goOn(program)
    const page = await program.mainPage()
    await openFileName(page)
    const api = apiOf(page)
    const { accounts } = await api.cloud.getState()
    const replacement = accounts.find(({ loginName }) => loginName === REPLACEMENT)
    // After 'account replaced' the colleague holds the operator's place on this computer, and
    // naming that account lets the operator take it back. On other starts the key is undefined.
    await signIn(api.cloud, cloud, OPERATOR, { replaceAccountKey: replacement?.accountKey })
    await openTask(page, task)
    return { program, page, api }
  }

  const first = await start()
  const preview = from === 'preview' ? await openPreview(first.program, first.page) : null
  await clickRole(preview ?? first.page, preview ? 'preview-start-print' : 'start-print')
  const labels = labelsOf(await point.printedBytes())
  const letPass = await point.gate.nextBatch()
  const changing = Promise.resolve(CHANGES[change]?.({ ...first, cloud, preview, next }))
  // Some changes wait for the batch, others take the page away that was asked for them.
  const isSettled = changing.catch(() => {})
  // A change that waits for the batch cannot end while the gate holds it, so after one second the
  // test goes on without it.
  await Promise.race([isSettled, new Promise((resolve) => setTimeout(resolve, 1000))])
  // The gate is opened for later batches before the held one moves on, so none of them stops there
  // with nobody to release it.
  point.gate.letAllPass()
  await letPass()
  await isSettled
  const isKilled = change === 'plug pulled'
  // A pulled plug leaves a job without an outcome, and waiting for one would only run into the
  // time limit. In the other cases the job ends first and the kill comes after.
  if (!isKilled) await jobEnded(point.dataFolder)
  await first.program.killHard()

  // Gives back what 'right withdrawn' took, as the remaining labels need it.
  cloud.changeRights(OPERATOR, { 'print.print': true })
  const { page, api } = await start()
  const { sheet } = await projectInPage(page)
  // The third column holds the quantity still to print. Where the job ran to its end despite the
  // change, nothing is printed here.
  if (sheet.rows.some(({ cells }) => Number(cells[2]) > 0)) {
    await clickRole(page, 'start-print')
    // It names the batch that was on its way.
    if (isKilled) await clickRole(page, 'print-confirm')
    await stripMessage(page, 'completed')
  }
  await (await projectOf(page)).evaluate((store) => store.save())
  await expect
    .poll(async () => (await syncFully(api.cloud)).pendingRecords, { timeout: 60_000 })
    .toBe(0)

  // What was in flight when the plug was pulled has not left, and comes with the rest.
  const jobCount = point.gate.batchCount() - (isKilled ? 1 : 0)
  // Starts at 1 because the first job's labels were read before the change.
  for (let job = 1; job < jobCount; job++) {
    labels.push(...labelsOf((await point.cups.takeJob()).data))
  }
  const { printLogs } = await projectInPage(page)
  const atOffice = recordsOf(cloud.team, task).map(({ record }) => record)
  // The total and the count of different labels are both needed: 25 labels with 24 numbers mean a
  // repeat, 24 with 24 a loss.
  expect({
    labels: labels.length,
    numbers: new Set(labels).size,
    atHome: piecesOf(printLogs),
    atOffice: atOffice.map(({ id }) => id).toSorted(),
    reported: piecesOf(atOffice),
  }).toEqual({
    labels: LABELS,
    numbers: LABELS,
    atHome: LABELS,
    atOffice: printLogs.map(({ id }) => id).toSorted(),
    reported: LABELS,
  })
})

/**
 * Cuts a job into labels, each from its first BITMAP to the next PRINT. The pattern [^] also
 * crosses line breaks, and latin1 turns each byte into one character, so image data can be
 * compared.
 */
const labelsOf = (job: Buffer): string[] =>
  job.toString('latin1').match(/BITMAP [^]*?PRINT 1,\d+/g) ?? []

const piecesOf = (records: readonly Pick<PrintLog, 'submittedPieces'>[]) =>
  records.reduce((sum, { submittedPieces }) => sum + submittedPieces, 0)

/** A label shows its number and nothing else: two with the same one are equal. */
function numberedProject(): Project {
  const project = orderProject(QUANTITIES.map((quantity, row) => ['吊牌', `SKU-${row}`, quantity]))
  const elements = project.templates[0]?.elements ?? []
  // Keeps the first element alone and makes it a serial number: 1001, 1002 and so on, one step for
  // each piece.
  elements.length = 1
  const serial = { mode: 'serial', start: 1001, step: 1, padLength: 6, increment: 'piece' }
  Object.assign(elements[0]?.source ?? {}, serial)
  return project
}

/** Its numbers count on from job to job. */
async function openTask(page: Page, id: string): Promise<void> {
  const project = await projectOf(page)
  const opened = await project.evaluate((store, task) => store.openCloudTask(task), id)
  expect(opened).toMatchObject({ ok: true })
  // Switched on at each start before anything prints. Otherwise the second run would begin at 1001
  // again and its labels would equal the first ones.
  const logs = await storeOf<{ setSerialContinuation: (isOn: boolean) => void }>(page, 'printLog')
  await logs.evaluate((store) => store.setSerialContinuation(true))
  await project.evaluate((store) => store.save())
}
