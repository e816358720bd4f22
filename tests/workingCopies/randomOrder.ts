import { expect } from 'vitest'
import type { PublisherLink } from '@bridge/cloud/publishRecords'
import type { Project } from '@/core/document/records'
import { orderProject } from '@/testing/orderProject'
import { seededRandom } from '@/testing/seededRandom'
import { distributionRequest, revisionRequest, taskRequest, valueOf } from '../cloud/cloudSteps'
import type { TestClient } from '../cloud/useClient'
import { OrderModel, type OfficeOrder } from './orderModel'

export type QtyMode = 'dataset' | 'blank'

export interface OrderRef {
  readonly kind: 'task' | 'shared'
  readonly id: string
  readonly name: string
}

/** A print point, on whichever road it is reached. */
export interface Factory {
  readonly sync: () => Promise<unknown>
  readonly open: (order: OrderRef) => Promise<void>
  readonly leaveWithoutSaving: () => Promise<void>
  readonly save: () => Promise<void>
  readonly switchOver: (order: OrderRef, revision: number) => Promise<void>
  readonly tick: (rowIndex: number, isTicked: boolean) => Promise<void>
  readonly type: (rowIndex: number, quantity: number) => Promise<void>
  /** Null: to the end. Answers the labels' texts; fewer than asked for when a batch is cut short. */
  readonly print: (pieces: number | null, planned: number) => Promise<string[]>
  readonly state: () => Promise<{ project: Project; revision: number }>
  /** Whether a shared template goes over to its next revision by itself. */
  readonly switchesByItself: boolean
}

const LIMITS = { allowQtyEdit: true, allowCellEdit: false, allowExport: true }

/** One order through several revisions. An office and a factory do what comes to their minds. */
export async function followOrder(
  office: Pick<TestClient, 'publish' | 'distributions'>,
  factory: Factory,
  {
    kind,
    qtyMode,
    seed,
    steps,
  }: { kind: OrderRef['kind']; qtyMode: QtyMode; seed: number; steps: number },
): Promise<void> {
  const random = seededRandom(seed)
  const trail = [`${kind} ${qtyMode} ${seed}`]
  const model = new OrderModel()
  const desk = openDesk(office, random, { kind, qtyMode, seed })
  const order = await desk.publishFirst()
  const goesBySelf = kind === 'shared' && factory.switchesByItself
  let jobs = 0

  async function check(): Promise<void> {
    if (goesBySelf && model.revision < desk.revision && !model.isHalfDone) {
      await expect
        .poll(async () => (await factory.state()).revision, { timeout: 60_000 })
        .toBe(desk.revision)
      model.take(desk.revision, desk.order)
      trail.push('switched by itself')
    }
    const read = async () => {
      const { project, revision } = await factory.state()
      const sheet = project.sheet.rows.map(
        ({ checked, cells }) => `${checked ? '' : '-'}${cells[0]} ${cells[2]}`,
      )
      return { trail, revision, sheet, jobs: project.printLogs.length }
    }
    const expected = { trail, revision: model.revision, sheet: model.sheet, jobs }
    await expect.poll(read, { timeout: 20_000 }).toEqual(expected)
  }

  async function open(): Promise<void> {
    trail.push('open from the list')
    await factory.open(order)
    const { revision } = await factory.state()
    if (revision > model.revision) model.take(revision, desk.order)
  }

  async function switchOver(): Promise<void> {
    // The next check waits for the switch that comes by itself.
    if (model.revision === desk.revision || (goesBySelf && !model.isHalfDone)) return
    trail.push('switch')
    await factory.switchOver(order, desk.revision)
    model.take(desk.revision, desk.order)
  }

  async function print(): Promise<void> {
    const planned = model.toPrint
    if (planned === 0) return
    const pieces = random.below(2) ? null : 1 + random.below(planned)
    trail.push(`print ${pieces ?? 'all'} of ${planned}`)
    const labels = await factory.print(pieces, planned)
    expect([trail, labels]).toEqual([trail, model.print(labels.length)])
    jobs++
  }

  async function work(): Promise<void> {
    const place = random.below(model.garments.size)
    const garment = [...model.garments.values()][place]
    if (!garment) return
    if (random.below(2)) {
      garment.isTicked = !garment.isTicked
      trail.push(`tick ${garment.text} ${garment.isTicked}`)
      await factory.tick(place, garment.isTicked)
    } else {
      garment.left = 1 + random.below(9)
      trail.push(`type ${garment.text} ${garment.left}`)
      await factory.type(place, garment.left)
    }
  }

  async function leave(): Promise<void> {
    trail.push('leave without saving')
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
    else if (choice < 6) await print()
    else if (choice === 6) {
      await factory.save()
      model.noteSaved()
    } else if (choice < 9) {
      trail.push(await desk.revise())
      await factory.sync()
      if (random.below(3)) await switchOver()
    } else if (choice === 9) await switchOver()
    else if (choice === 10) await leave()
    await check()
  }
  await factory.save()
}

interface DeskOptions {
  readonly kind: OrderRef['kind']
  readonly qtyMode: QtyMode
  readonly seed: number
}

function openDesk(
  office: Pick<TestClient, 'publish' | 'distributions'>,
  random: ReturnType<typeof seededRandom>,
  { kind, qtyMode, seed }: DeskOptions,
) {
  const base = orderProject([])
  const order: OfficeOrder = { rows: [], templateChangedIn: 1 }
  const name = `${seed}-${crypto.randomUUID().slice(0, 8)}`
  let count = 0
  let link: PublisherLink | null = null
  let id = ''
  let revision = 1
  const newText = () => `K${seed}-${++count}`

  function addRow(changedIn: number): void {
    const quantity = qtyMode === 'blank' ? null : random.below(12)
    const row = { id: `r${++count}`, text: newText(), quantity, changedIn }
    order.rows.splice(random.below(order.rows.length + 1), 0, row)
  }

  function content(): Project {
    const rows = order.rows.map(({ id: rowId, text, quantity }) => ({
      id: rowId,
      checked: true,
      cells: [text, text, `${quantity ?? ''}`, ...base.sheet.columns.slice(3).map(() => '')],
    }))
    return { ...base, sheet: { ...base.sheet, rows } }
  }

  async function publishFirst(): Promise<OrderRef> {
    for (let rows = 2 + random.below(4); rows > 0; rows--) addRow(1)
    if (kind === 'task') {
      const answer = valueOf(await office.publish(taskRequest(content(), { qtyMode, name })))
      link = answer.link
      id = answer.task.id
    } else {
      const request = distributionRequest(content(), name)
      const recipients = request.recipients.map((recipient) => ({ ...recipient, limits: LIMITS }))
      id = valueOf(await office.distributions.create({ ...request, recipients })).distribution.id
    }
    return { kind, id, name }
  }

  function change(): string {
    const next = revision + 1
    const row = random.pick(order.rows)
    const choice = random.below(7)
    if (!row || choice === 0) {
      addRow(next)
      return 'a row more'
    }
    if (choice === 1 && order.rows.length > 1) {
      order.rows.splice(order.rows.indexOf(row), 1)
      return `without ${row.text}`
    }
    if (choice === 2) {
      const column = { ...base.sheet.columns[0]!, key: 'D', name: newText() }
      base.sheet.columns = [...base.sheet.columns.slice(0, 3), column]
      return 'another column'
    }
    if (choice === 3) {
      base.templates[0]!.elements[0]!.width -= 0.5
      order.templateChangedIn = next
      return 'another template'
    }
    row.changedIn = next
    if (choice === 4 && row.quantity !== null) return `${row.text} ${(row.quantity += 1)}`
    return `${row.text} is ${(row.text = newText())}`
  }

  async function revise(): Promise<string> {
    const changes = Array.from({ length: 1 + random.below(2) }, change)
    const expectedRevision = revision++
    if (kind === 'task') {
      const task = { qtyMode, name, existingTaskId: id, expectedRevision }
      valueOf(await office.publish({ ...taskRequest(content(), task), link }))
    } else {
      const request = revisionRequest(content(), expectedRevision)
      valueOf(await office.distributions.publishRevision(id, request))
    }
    return `revision ${revision}: ${changes.join(', ')}`
  }

  return {
    order,
    publishFirst,
    revise,
    get revision() {
      return revision
    },
  }
}
