import { appendFileSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect } from 'vitest'
import type { Project } from '@/core/document/records'
import { seededRandom, type Random } from '@/testing/seededRandom'
import { MOCK_IDS } from '@main/services/cloud/demo/fixtures/fixedValues'
import { valueOf } from '../cloud/cloudSteps'
import type { TestClient } from '../cloud/useClient'
import { OrderModel, type KeptCopy, type OfficeOrder } from './orderModel'

export type QtyMode = 'dataset' | 'blank'

export interface OrderRef {
  readonly kind: 'task' | 'shared'
  readonly id: string
  readonly name: string
}

export interface OrderWay {
  readonly kind: OrderRef['kind']
  readonly qtyMode: QtyMode
  readonly seed: number
}

/** Whoever publishes an order and changes it, through a client or with mouse and keys. */
export interface Office {
  readonly order: OfficeOrder
  readonly revision: number
  readonly publishFirst: () => Promise<OrderRef>
  /** Answers what was changed. */
  readonly revise: () => Promise<string>
}

export type OpenOffice = (random: Random, way: OrderWay) => Office

/** A print point, on whichever road it is reached. */
export interface Factory {
  readonly dataFolder: string
  readonly sync: () => Promise<unknown>
  readonly open: (order: OrderRef) => Promise<void>
  readonly leaveWithoutSaving: () => Promise<void>
  readonly save: () => Promise<void>
  readonly switchOver: (order: OrderRef, revision: number) => Promise<void>
  readonly tick: (rowIndex: number, isTicked: boolean) => Promise<void>
  readonly type: (rowIndex: number, quantity: number) => Promise<void>
  /** Null: to the end. Answers the labels' texts: fewer than asked for when a batch is cut short. */
  readonly print: (pieces: number | null, planned: number) => Promise<readonly string[]>
  readonly state: () => Promise<{ project: Project; revision: number }>
  /** Whether a shared template goes over to its next revision by itself. */
  readonly switchesByItself: boolean
  /** Whether quantities are cleared once they are printed. */
  readonly clearsQuantities: boolean
}

interface Followed {
  readonly openOffice: OpenOffice
  /** Reads the office's figures. */
  readonly client: Pick<TestClient, 'getProgress' | 'distributions'>
  readonly factory: Factory
}

/** One order through several revisions. An office and a factory do what comes to their minds. */
export async function followOrder(
  { openOffice, client, factory }: Followed,
  { steps, ...way }: OrderWay & { steps: number },
): Promise<void> {
  const { kind, qtyMode, seed } = way
  const random = seededRandom(seed)
  const trail = [`${kind} ${qtyMode} ${seed}`]
  const model = new OrderModel(factory)
  const desk = openOffice(random, way)
  const order = await desk.publishFirst()
  const goesBySelf = () => kind === 'shared' && factory.switchesByItself && !model.hasPendingWork

  function note(step: string): void {
    trail.push(step)
    if (process.env.TRAIL) appendFileSync(process.env.TRAIL, `${step}\n`)
  }

  async function check(): Promise<void> {
    if (model.revision < desk.revision && goesBySelf()) {
      await expect
        .poll(async () => (await factory.state()).revision, { timeout: 60_000 })
        .toBe(desk.revision)
      note('switched by itself')
      takeLatest()
    }
    const read = async () => {
      const { project, revision } = await factory.state()
      return { trail, revision, ...contentOf(project) }
    }
    const { revision, sheet, jobs } = model
    await expect.poll(read, { timeout: 20_000 }).toEqual({ trail, revision, sheet, jobs })
  }

  /** After a switch, which saves the copy that it leaves. */
  function takeLatest(): void {
    model.noteSaved()
    model.take(desk.revision, desk.order)
  }

  async function open(): Promise<void> {
    note('open from the list')
    await factory.open(order)
    const { revision } = await factory.state()
    if (revision > model.revision) model.take(revision, desk.order)
    // What was printed from a copy is in its file again, though it was left without a save.
    else model.noteSaved()
  }

  async function switchOver(): Promise<void> {
    // The next check waits for the switch that comes by itself.
    if (model.revision === desk.revision || goesBySelf()) return
    note('switch')
    await factory.switchOver(order, desk.revision)
    takeLatest()
  }

  async function print(): Promise<void> {
    const planned = model.toPrint
    if (planned === 0) return
    const pieces = random.below(2) ? null : 1 + random.below(planned)
    note(`print ${pieces ?? 'all'} of ${planned}`)
    const labels = await factory.print(pieces, planned)
    expect([trail, labels]).toEqual([trail, model.print(labels.length)])
  }

  async function work(): Promise<void> {
    const place = random.below(model.garments.length)
    const garment = model.garments[place]
    if (!garment) return
    if (random.below(2)) {
      garment.isTicked = !garment.isTicked
      note(`tick ${garment.text} ${garment.isTicked}`)
      await factory.tick(place, garment.isTicked)
    } else {
      garment.left = 1 + random.below(9)
      note(`type ${garment.text} ${garment.left}`)
      await factory.type(place, garment.left)
    }
  }

  async function leave(): Promise<void> {
    note('leave without saving')
    await factory.leaveWithoutSaving()
    model.noteDiscarded()
    await open()
  }

  await factory.sync()
  await open()
  await check()
  for (let step = 0; step < steps; step++) {
    const choice = random.below(12)
    if (choice < 4) await work()
    else if (choice < 7) await print()
    else if (choice === 7) {
      await factory.save()
      model.noteSaved()
    } else if (choice < 10) {
      note(await desk.revise())
      await factory.sync()
      if (random.below(3)) await switchOver()
    } else if (choice === 10) await switchOver()
    else await leave()
    await check()
  }
  await factory.save()
  // None, and the open one, which was compared at each step.
  for (const revision of [0, model.revision]) model.copies.delete(revision)
  const copies = new Map([...model.copies.keys()].map((revision) => [revision, keptCopy(revision)]))
  expect({ trail, copies }).toEqual({ trail, copies: model.copies })
  await factory.sync()
  expect([trail, await countedPieces()]).toEqual([trail, model.pieces])

  function keptCopy(revision: number): KeptCopy {
    const folder = kind === 'task' ? `tasks/${order.id}/r` : `shared/${order.id}/v`
    const { team, printer } = MOCK_IDS
    const path = join(factory.dataFolder, 'cloud', team, printer, `${folder}${revision}`)
    return contentOf(JSON.parse(readFileSync(join(path, 'working.bvkp'), 'utf8')))
  }

  async function countedPieces(): Promise<number> {
    if (kind === 'task') return valueOf(await client.getProgress(order.id)).printedPieces
    return valueOf(await client.distributions.getUsageSummary(order.id)).totalPieces
  }
}

function contentOf({ sheet: { columns, rows }, printLogs }: Project): KeptCopy {
  const indexes = ['品名', '条码', '数量'].map((name) =>
    columns.findIndex((column) => column.name === name),
  )
  const sheet = rows.map(({ checked, cells }) => {
    return `${checked ? '' : '-'}${indexes.map((index) => cells[index]).join(' ')}`
  })
  return { sheet, jobs: printLogs.length }
}
