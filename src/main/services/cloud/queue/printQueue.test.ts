/*
 * Exercises the print queue against real files in a scratch folder, with a hand-set clock and
 * uploaders that answer as each case needs. The desk helper builds a queue over optional stored
 * contents; the tests then enqueue or flush and compare both the returned counts and the JSON on
 * disk. Time stands at zero unless a test moves it, so retry times can be compared as exact
 * values.
 */
import { mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { describe, expect, it } from 'vitest'
import { scratchFolder } from '@/testing/scratchFolder'
import { PASSED_SCAN, sharedRecord, taskRecord } from '../testing/sampleRecords'
import type { UploadResult } from './judgeBatch'
import { PrintQueue, type Uploader } from './printQueue'

const EMPTY = { version: 1, retryAttempt: 0, nextRetryAt: null, records: [] }

function desk(stored?: object) {
  const folder = scratchFolder()
  const clock = { ms: 0 }
  const queue = new PrintQueue(folder, { now: () => clock.ms })
  // The constructor reads nothing, so a file written here is still found: the queue loads it on
  // its first operation.
  if (stored) writeFileSync(queue.queuePath, JSON.stringify({ ...EMPTY, ...stored }))
  const onDisk = (path = queue.queuePath) => JSON.parse(readFileSync(path, 'utf8'))
  return { folder, clock, queue, onDisk }
}

/**
 * Gives every record of the batch the same outcome. Without a code, a rejection counts towards the
 * limit of 20.
 */
const answering =
  (outcome: UploadResult['outcome'], code?: string): Uploader =>
  async (records) => ({
    results: records.map(({ id }) => ({ id, outcome, code })),
  })
const offline: Uploader = () => Promise.reject(new Error('no network'))

describe('queueing', () => {
  it('keeps a record once, and takes a repeat only for its scan check', async () => {
    const { queue, onDisk } = desk()
    const [first, second] = [taskRecord(), taskRecord()]
    await Promise.all([queue.enqueue(first), queue.enqueue(second)])
    expect(await queue.enqueue({ ...second, printerName: '别的' })).toEqual({
      added: false,
      pending: 2,
    })
    // A repeat that carries a scan check replaces the stored record at its old position, so the
    // order stays first, second.
    await queue.enqueue({ ...first, scanCheck: PASSED_SCAN })
    expect(onDisk().records).toEqual([{ ...first, scanCheck: PASSED_SCAN }, second])
  })

  it('refuses the records of the other queue', async () => {
    const { queue, folder } = desk()
    const shared = new PrintQueue(folder, { source: 'distribution' })
    await expect(queue.enqueue(sharedRecord())).rejects.toThrow('打印记录格式无效')
    await expect(shared.enqueue(taskRecord())).rejects.toThrow('打印记录格式无效')
  })

  it('never confirms a record that is in memory only', async () => {
    const { queue, onDisk } = desk()
    // Loading has to come first, while the path is free. The folder made next then blocks the
    // write alone.
    await queue.initialize()
    mkdirSync(queue.queuePath)
    const record = taskRecord()
    await expect(queue.enqueue(record)).rejects.toThrow()
    // The first failure left the record in memory, so this call adds nothing. It must still write,
    // and fail, because the queue is marked as unsaved.
    await expect(queue.enqueue(record)).rejects.toThrow()
    rmSync(queue.queuePath, { recursive: true })
    await queue.enqueue(record)
    expect(onDisk().records).toEqual([record])
  })

  it('goes on while an upload hangs, and a scan check made meanwhile stays queued', async () => {
    const [plain, scanned, later] = [taskRecord(), taskRecord(), taskRecord()]
    const { queue, onDisk } = desk({ records: [plain, scanned] })
    const batches: unknown[] = []
    let flushing: Promise<unknown> = Promise.resolve()
    // Resolves once the uploader has been called, with the function that lets it finish. From here
    // on the first batch is surely under way.
    const finishUpload = await new Promise<() => void>((started) => {
      flushing = queue.flush(async (records) => {
        await new Promise<void>((finish) => started(finish))
        return answering('accepted')(records)
      })
    })
    // Flushes of one file run one after another, so this one waits for the hanging upload, while
    // enqueue does not.
    const nextFlush = queue.flush(async (records) => (batches.push(records), offline(records)))

    await queue.enqueue(later)
    await queue.enqueue({ ...scanned, scanCheck: PASSED_SCAN })
    expect([await queue.pendingCount(), onDisk().records.length, batches]).toEqual([3, 3, []])
    finishUpload()
    await Promise.all([flushing, nextFlush])
    // The plain record was accepted and is gone. The scanned one was accepted too, but in its old
    // form: the replacement is another object, so it is not counted as answered and goes out
    // again.
    expect(batches).toEqual([[{ ...scanned, scanCheck: PASSED_SCAN }, later]])
  })
})

describe('an upload', () => {
  it.each<[string, Uploader, number, object, string | null]>([
    ['accepted', answering('accepted'), 3, { uploaded: 1, pending: 0, nextRetryAt: null }, null],
    ['a duplicate', answering('duplicate'), 0, { uploaded: 1, pending: 0 }, null],
    [
      'refused for good',
      answering('rejected', 'NOT_FOUND'),
      0,
      { rejected: 1, pending: 0 },
      'NOT_FOUND',
    ],
    ['rejected the 19th time', answering('rejected'), 18, { rejected: 0, pending: 1 }, null],
    [
      'rejected the 20th time',
      answering('rejected'),
      19,
      { rejected: 1, pending: 0 },
      'INTERNAL_ERROR',
    ],
    ...(['SERVICE_UNAVAILABLE', 'RATE_LIMITED', 'INTERNAL_ERROR'] as const).map(
      (code): [string, Uploader, number, object, null] => [
        `put off with ${code} however often`,
        answering('rejected', code),
        19,
        { rejected: 0, pending: 1 },
        null,
      ],
    ),
    [
      'left unanswered',
      async () => ({ results: [] }),
      19,
      { pending: 1, nextRetryAt: '1970-01-01T00:00:05.000Z' },
      null,
    ],
  ])('settles a record that is %s', async (_, uploader, rejections, result, archivedAs) => {
    const record = taskRecord()
    // The count is that of earlier rejections: 18 becomes 19 and the record stays, 19 becomes 20
    // and it is archived.
    const { queue, onDisk } = desk({ records: [record], rejections: { [record.id]: rejections } })
    expect(await queue.flush(uploader)).toMatchObject(result)
    if (archivedAs === null) return
    expect(onDisk(queue.rejectedPath).records).toMatchObject([{ record, code: archivedAs }])
    // An archived id is not taken again, not even with a scan check.
    expect(await queue.enqueue({ ...record, scanCheck: PASSED_SCAN })).toEqual({
      added: false,
      pending: 0,
    })
  })

  it('sends 100 at a time and puts the retried ones behind the rest', async () => {
    const records = Array.from({ length: 150 }, () => taskRecord())
    const { queue, onDisk } = desk({ records })
    // This code is neither permanent nor passing, so each of the 100 sent gets its first rejection
    // and moves behind the 50 unsent.
    await queue.flush(answering('rejected', 'FORBIDDEN'))
    expect(onDisk()).toMatchObject({
      retryAttempt: 1,
      records: [...records.slice(100), ...records.slice(0, 100)],
    })
  })

  it('ends a batch before it grows too large for a slow line, but sends any single record', async () => {
    const row = { rowId: 'r'.repeat(100), planned: 1, submitted: 1 }
    // A row takes about 139 bytes as JSON, so 800 rows make some 111,000. Two such records fit
    // into 262,144 bytes and a third does not. The one of 9,000 rows is over the limit by itself
    // and travels alone.
    const rows = (count: number) => taskRecord({ rows: Array.from({ length: count }, () => row) })
    const { queue } = desk({ records: [rows(800), rows(800), rows(800), rows(9_000), rows(1)] })
    const sent: number[] = []
    while ((await queue.pendingCount()) > 0)
      await queue.flush((batch) => (sent.push(batch.length), answering('accepted')(batch)))
    expect(sent).toEqual([2, 1, 1, 1])
  })

  it('gets all others through beside a record that makes every request fail', async () => {
    const records = Array.from({ length: 9 }, () => taskRecord())
    const bad = records[2]!
    const { queue, onDisk } = desk({ records })
    const sent: number[] = []
    while ((await queue.pendingCount()) > 1) {
      await queue.flush((batch) => {
        sent.push(batch.length)
        return batch.some(({ id }) => id === bad.id) ? offline(batch) : answering('accepted')(batch)
      }, true)
    }
    // Each failure halves the batch, rounded up: 9, 5, 3, 2. The two records ahead of the bad one
    // then get through. Once the bad one fails alone, it moves to the end and frees the others.
    expect([sent.slice(0, 4), onDisk().records]).toEqual([[9, 5, 3, 2], [bad]])
  })

  it('waits longer after each failure, unless it is forced', async () => {
    const { queue, clock } = desk({ records: [taskRecord()] })
    const seconds: number[] = []
    for (let attempt = 0; attempt < 8; attempt++) {
      seconds.push(Date.parse((await queue.flush(offline, true)).nextRetryAt ?? '') / 1000)
    }
    // Five seconds doubled each time would give 320 at the seventh failure; the cap holds it at
    // 300.
    expect(seconds).toEqual([5, 10, 20, 40, 80, 160, 300, 300])
    expect(await queue.flush(answering('accepted'))).toMatchObject({ deferred: true, pending: 1 })
    clock.ms = 300_000
    expect(await queue.flush(answering('accepted'))).toMatchObject({
      uploaded: 1,
      nextRetryAt: null,
    })
  })

  it('does not wait for a time that a wrong clock has set', async () => {
    // A day ahead is longer than the longest pause of five minutes, so the wait counts as over.
    const nextRetryAt = new Date(86_400_000).toISOString()
    const { queue } = desk({ records: [taskRecord()], retryAttempt: 1, nextRetryAt })
    expect(await queue.flush(answering('accepted'))).toMatchObject({ uploaded: 1 })
  })
})

it('sets aside what it cannot read, and keeps the rest', async () => {
  const good = taskRecord()
  const { queue, folder, onDisk } = desk({ records: [{ id: 'bad' }, good], later: 'kept' })
  writeFileSync(queue.rejectedPath, 'null')
  // This first operation loads both files, which is when the unreadable parts are set aside.
  expect(await queue.pendingCount()).toBe(1)
  expect(onDisk()).toMatchObject({ records: [good], later: 'kept' })
  expect(readdirSync(folder).toSorted()).toEqual([
    'queue-rejected.json.corrupt-1970-01-01T00-00-00-000Z',
    'queue.json',
    'queue.json.invalid-1970-01-01T00-00-00-000Z',
  ])
})
