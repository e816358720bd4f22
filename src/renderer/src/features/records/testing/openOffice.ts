import { expect } from 'vitest'
import type { PrintRecordRow } from '@contract/index'
import { buildPrintRecord } from '@/core/printLogs/cloudRecord'
import { usePrintLogStore } from '@/stores/printLog/printLogStore'
import { useProjectStore } from '@/stores/project/projectStore'
import { useSheetStore } from '@/stores/sheet/sheetStore'
import type { Random } from '@/testing/seededRandom'
import { sampleProject, signIn, syncFully, taskRequest, valueOf } from '@tests/cloud/cloudSteps'
import type { Fault } from '@tests/cloud/standIn/faults'
import { useClient, useSignedInClient } from '@tests/cloud/useClient'

/** Labels of a file that are out. */
interface BookedPieces {
  /** By row, for the first time. */
  readonly ordered: readonly number[]
  /** In the place of others. */
  readonly replaced: number
}

interface Order {
  readonly taskId: string
  /** What its file held when it was saved under another name: the first one's task has that. */
  readonly before: BookedPieces
}

/** Good, down, without answers, and one that brings everything twice. */
const LINES: readonly [Fault, ...Fault[]] = [
  { times: 0 },
  { cut: 'before' },
  { cut: 'after' },
  { twice: 'second' },
]

/** The cloud service, and a print point that reports the jobs of each file to a task of its own. */
export async function openOffice({ below, pick }: Random) {
  const { cloud, client: office } = await useSignedInClient('brenvik-admin')
  const point = useClient(cloud)
  await signIn(point, cloud, 'brenvik-print')
  const orders = new Map<string, Order>()
  const reported = new Set<string>()
  /** Nothing was printed since the office had all. */
  let isCurrent = false
  let line = cloud.disturb('reportPrintRecords', pick(LINES))

  async function orderOf(path: string, before: BookedPieces): Promise<Order> {
    const known = orders.get(path)
    if (known) return known
    const request = taskRequest(sampleProject(), { name: `订单 ${orders.size}` })
    const order = { taskId: valueOf(await office.publish(request)).task.id, before }
    orders.set(path, order)
    await syncFully(point)
    return order
  }

  /** The newest first, as from computers that come back one after the other. */
  async function report(taskId: string): Promise<void> {
    const ids = { templateVersionId: taskId, datasetVersionId: taskId, clientAppVersion: '' }
    const context = { kind: 'task', taskId, taskRevision: 1, ...ids } as const
    for (const log of usePrintLogStore().logs.toReversed()) {
      if (reported.has(log.id)) continue
      reported.add(log.id)
      isCurrent = false
      valueOf(await point.enqueuePrintRecord(buildPrintRecord(log, context)))
    }
  }

  async function printedRows(taskId: string): Promise<PrintRecordRow[]> {
    const printed: PrintRecordRow[] = []
    let cursor: string | null | undefined
    while (cursor !== null) {
      const { items, nextCursor } = valueOf(await office.listPrintRecords(taskId, cursor))
      printed.push(...items.flatMap(({ isReprint, rows }) => (isReprint ? [] : rows)))
      cursor = nextCursor
    }
    return printed
  }

  /** For each step: a file has to be known before it prints. */
  async function compare(booked: BookedPieces): Promise<void> {
    const { taskId, before } = await orderOf(useProjectStore().filePath ?? '', booked)
    await report(taskId)
    if (isCurrent) return
    if (below(3) === 0) {
      line.end()
      line = cloud.disturb('reportPrintRecords', pick(LINES))
    }
    if ((await syncFully(point)).pendingRecords > 0) return
    const printed = await printedRows(taskId)
    const ordered = useSheetStore().rows.map(({ id }, row) =>
      printed.reduce(
        (sum, { rowId, submitted }) => sum + (rowId === id ? submitted : 0),
        before.ordered[row] ?? 0,
      ),
    )
    const { printedPieces, reprintedPieces } = valueOf(await office.getProgress(taskId))
    expect({ ordered, replaced: before.replaced + reprintedPieces }).toEqual(booked)
    isCurrent = true
    expect(printedPieces).toBe(sumOf(booked.ordered) - sumOf(before.ordered))
  }

  return { compare }
}

function sumOf(counts: readonly number[]): number {
  return counts.reduce((sum, count) => sum + count, 0)
}
