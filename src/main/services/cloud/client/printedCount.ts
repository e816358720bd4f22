/*
 * Tells how many pieces of the open task or shared template have been printed. It adds two parts:
 * a count from the service, or a local substitute when no answer comes in time, and the pieces of
 * print records still queued on this computer. The queues are read before and after the count is
 * fetched, and a change in between starts another round, up to a limit.
 */
import { isDeepStrictEqual } from 'node:util'
import type { PrintedCount } from '@bridge/cloud/contentRecords'
import type { PrintRecordInput } from '@contract/index'
import { waitAtMost } from '@main/services/waitAtMost'
import type { AccountRuntime } from '../accounts/accountRuntime'
import { CloudRequestError } from '../http/cloudRequestError'
import { distributionIdOf, toLegacyRecord } from '../queue/recordForms'
import type { ContentRef } from './activeContent'
import type { ClientContext } from './cloudClientDeps'
import { call } from './operations'

/** A user with a label in his hand waits for it. */
const ANSWER_LIMIT_MS = 3_000
/**
 * Rounds in all, not repeats after the first: the third one is answered even if the queues changed
 * during it.
 */
const MAX_TRIES = 3

/** Of the open content: what the service says, and what still waits on this computer to be told to it. */
export async function countPrinted(context: ClientContext): Promise<PrintedCount> {
  const runtime = context.kept.requireCurrent()
  const open = context.content.of(runtime)
  // Thrown, not returned as a failed result: the caller has to turn it into one.
  if (!open) throw new CloudRequestError('NOT_FOUND')
  let waiting = await waitingRecords(context, runtime.teamId, open)
  for (let tries = 1; ; tries++) {
    const told = await toldCount(context, runtime, open)
    const before = waiting
    // This second reading also serves as the first one of the next round.
    waiting = await waitingRecords(context, runtime.teamId, open)
    // One that was sent meanwhile would count twice, or not at all.
    if (tries < MAX_TRIES && !isDeepStrictEqual(idsOf(before), idsOf(waiting))) continue
    // Told 20 with records of 3 and 4 pieces waiting gives 27. The scope stays that of the told
    // count.
    return { ...told, pieces: told.pieces + piecesOf(waiting) }
  }
}

async function toldCount(
  context: ClientContext,
  runtime: AccountRuntime,
  open: ContentRef,
): Promise<PrintedCount> {
  const told = await answerInTime(context, runtime, open)
  if (told) return told
  // No synced figure is used for a shared template, so the total is then just what waits in the
  // queues here, and the scope says so.
  if (open.kind === 'shared') return { pieces: 0, scope: 'thisComputer' }
  const { tasks } = await runtime.files.store.snapshot()
  // The figure of the last sync; a task that is not in the list counts 0.
  const pieces = tasks.find(({ id }) => id === open.taskId)?.printedPieces ?? 0
  return { pieces, scope: 'order' }
}

async function answerInTime(
  context: ClientContext,
  runtime: AccountRuntime,
  open: ContentRef,
): Promise<PrintedCount | null> {
  const { needsLogin, engine } = runtime
  // Without this the user would wait for an answer that cannot come.
  if (needsLogin || engine.status.connection === 'offline') return null
  const asking =
    open.kind === 'task'
      ? askForTask(context, open.taskId)
      : askForShared(context, runtime, open.distributionId)
  let told: PrintedCount | null = null
  // Whatever comes after the limit still sets the variable, but null has been returned by then. A
  // refused request does not reject here, as call makes a result of it.
  await waitAtMost(
    ANSWER_LIMIT_MS,
    asking.then((answer) => (told = answer)),
  )
  return told
}

async function askForTask(context: ClientContext, id: string): Promise<PrintedCount | null> {
  const answer = await call(context, (send) => send('getTask', { params: { id } }))
  if (!answer.ok) return null
  const { printedPieces: pieces, assignments } = answer.value.task
  // Two users of one print point are two assignments but one point, so the scope stays that of the
  // order.
  const points = new Set(assignments.map(({ printPointId }) => printPointId))
  return { pieces, scope: points.size > 1 ? 'severalPoints' : 'order' }
}

/** Each print point prints the whole sheet. Few accounts may know of the usage. */
async function askForShared(
  context: ClientContext,
  { session }: AccountRuntime,
  id: string,
): Promise<PrintedCount | null> {
  const answer = await call(context, (send) =>
    send('getDistributionUsageSummary', { params: { id } }),
  )
  if (!answer.ok) return null
  const ownPoint = session.printPoint?.id ?? null
  const own = answer.value.byPrintPoint.find(({ printPointId }) => printPointId === ownPoint)
  // A point without a row has printed 0. That is an answer, unlike the null above, which leads to
  // the fallback.
  return { pieces: own?.pieces ?? 0, scope: 'order' }
}

/** Of whoever has printed the content on this computer. */
async function waitingRecords(
  { kept, filesOf }: ClientContext,
  teamId: string,
  content: ContentRef,
): Promise<readonly PrintRecordInput[]> {
  // Entries of other teams drop out below, even if their user is the same.
  const entries = [...kept.index.accounts, ...kept.index.left]
  const queues = entries
    .filter((entry) => entry.teamId === teamId)
    .map(filesOf)
    .map(({ queue, sharedQueue }) => (content.kind === 'task' ? queue : sharedQueue))
  // A queue that cannot be read counts as empty.
  const records = await Promise.all(queues.map((queue) => queue.pendingRecords().catch(() => [])))
  return records.flat().filter((record) => isOf(content, record))
}

function isOf(content: ContentRef, record: PrintRecordInput): boolean {
  // A record with no legacy form belongs to no task.
  return content.kind === 'task'
    ? toLegacyRecord(record)?.taskId === content.taskId
    : distributionIdOf(record) === content.distributionId
}

function idsOf(records: readonly PrintRecordInput[]): string[] {
  return records.map(({ id }) => id)
}

/** As the service counts them. */
function piecesOf(records: readonly PrintRecordInput[]): number {
  // A reprint adds nothing: 10 pieces, a reprint of 4 and another 6 make 16.
  return records.reduce(
    (sum, { isReprint, submittedPieces }) => sum + (isReprint ? 0 : submittedPieces),
    0,
  )
}
