import { appendFileSync } from 'node:fs'
import { expect } from 'vitest'
import type { Project } from '@/core/document/records'
import { seededRandom, type Random } from '@/testing/seededRandom'
import { OrderModel, type OfficeOrder } from './orderModel'

export type QtyMode = 'dataset' | 'blank'

export interface OrderRef {
  readonly kind: 'task' | 'shared'
  readonly id: string
  readonly name: string
}

interface Job {
  /** Of the copy that it was printed from. */
  readonly revision: number
  readonly isWhole: boolean
  readonly garments: readonly {
    id: string
    text: string
    name: string
    dots: readonly string[]
  }[]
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

export interface Label {
  readonly text: string
  /** The same for two labels that look the same. */
  readonly dots: string
}

export interface Print {
  readonly labels: readonly Label[]
  /** What the question before the start said, where there was one. */
  readonly asked?: string
}

/** What the dialog says before some rows of a record are printed again, and what comes out. */
interface Reprint {
  readonly changed: readonly string[]
  readonly missing: readonly string[]
  readonly isTemplateChanged: boolean
  readonly labels: readonly Label[]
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
  /** Null: to the end. Answers fewer labels than asked for when a batch is cut short. */
  readonly print: (pieces: number | null, planned: number) => Promise<Print>
  /** Repeats all rows of the record at this place. */
  readonly reprint?: (place: number) => Promise<Reprint>
  /** Follows the notice of a new revision until no label with an old text is left. */
  readonly repeatOlder?: () => Promise<readonly Label[]>
  readonly state: () => Promise<{ project: Project; revision: number; notice?: string }>
  /** Whether a shared template goes over to its next revision by itself. */
  readonly switchesByItself: boolean
  /** Whether quantities are cleared once they are printed. */
  readonly clearsQuantities: boolean
}

/** One order through several revisions. An office and a factory do what comes to their minds. */
export async function followOrder(
  openOffice: OpenOffice,
  factory: Factory,
  { steps, ...way }: OrderWay & { steps: number },
): Promise<void> {
  const { kind, qtyMode, seed } = way
  const random = seededRandom(seed)
  const trail = [`${kind} ${qtyMode} ${seed}`]
  const model = new OrderModel(factory)
  const desk = openOffice(random, way)
  const order = await desk.publishFirst()
  const goesBySelf = kind === 'shared' && factory.switchesByItself
  const jobs: Job[] = []

  function note(step: string): void {
    trail.push(step)
    if (process.env.TRAIL) appendFileSync(process.env.TRAIL, `${step}\n`)
  }

  async function check(): Promise<void> {
    if (goesBySelf && model.revision < desk.revision && !model.isInWork) {
      await expect
        .poll(async () => (await factory.state()).revision, { timeout: 60_000 })
        .toBe(desk.revision)
      model.take(desk.revision, desk.order)
      note('switched by itself')
    }
    const read = async () => {
      const { project, revision, notice } = await factory.state()
      const [name, text, quantity] = ['品名', '条码', '数量'].map((wanted) =>
        project.sheet.columns.findIndex((column) => column.name === wanted),
      ) as [number, number, number]
      const sheet = project.sheet.rows.map(
        ({ checked, cells }) =>
          `${checked ? '' : '-'}${cells[name]} ${cells[text]} ${cells[quantity]}`,
      )
      const older = Number(notice?.match(/已打出的 (\d+) 张/)?.[1] ?? 0)
      const renewed = Number(notice?.match(/(\d+) 行改过或新增/)?.[1] ?? 0)
      return { trail, revision, sheet, jobs: project.printLogs.length, older, renewed }
    }
    const [older, renewed] = factory.repeatOlder ? [model.olderLabels, model.renewedRows] : [0, 0]
    const { revision, sheet } = model
    const expected = { trail, revision, sheet, jobs: jobs.length, older, renewed }
    await expect.poll(read, { timeout: 20_000 }).toEqual(expected)
  }

  async function open(): Promise<void> {
    note('open from the list')
    await factory.open(order)
    const { revision } = await factory.state()
    if (revision > model.revision) model.take(revision, desk.order)
  }

  async function switchOver(): Promise<void> {
    // The next check waits for the switch that comes by itself.
    if (model.revision === desk.revision || (goesBySelf && !model.isInWork)) return
    note('switch')
    await factory.switchOver(order, desk.revision)
    model.take(desk.revision, desk.order)
  }

  async function print(): Promise<void> {
    const planned = model.toPrint
    if (planned === 0) return
    const pieces = random.below(2) ? null : 1 + random.below(planned)
    note(`print ${pieces ?? 'all'} of ${planned}`)
    const { labels, asked } = await factory.print(pieces, planned)
    if (asked) note(asked)
    const isOut = asked?.match(/有 (\d+) 行已经打出过 (\d+) 张/)?.slice(1)
    if (isOut) expect([trail, isOut.map(Number)]).toEqual([trail, model.outAlready])
    noteJob(labels, labels.length === planned)
    const texts = labels.map(({ text }) => text)
    expect([trail, texts]).toEqual([trail, model.print(labels.length)])
  }

  function noteJob(labels: readonly Label[], isWhole: boolean): void {
    const garments = [...model.garments].map(([id, { text, name }]) => {
      const dots = labels.flatMap((label) => (label.text === text ? label.dots : []))
      return { id, text, name, dots }
    })
    const printed = garments.filter(({ dots }) => dots.length)
    jobs.push({ revision: model.revision, isWhole, garments: printed })
  }

  function noteRepeated(labels: readonly Label[]): void {
    noteJob(labels, true)
    for (const { id, dots } of jobs.at(-1)!.garments) model.repeat(id, dots.length)
  }

  async function repeatOlder(): Promise<void> {
    if (!factory.repeatOlder) return
    while (model.olderLabels > 0) {
      note(`repeat ${model.olderLabels} labels with old names`)
      noteRepeated(await factory.repeatOlder())
      await check()
    }
  }

  /** Each garment gets the very labels of that day, or the user has read why not. */
  async function reprint(): Promise<void> {
    // What a stopped job has left is no repeated label.
    const job = random.pick(jobs.filter(({ isWhole }) => isWhole))
    if (!job || !factory.reprint) return
    note(`reprint job ${jobs.indexOf(job) + 1}`)
    const { labels, ...told } = await factory.reprint(jobs.indexOf(job))
    const isTemplateChanged = model.templateChangedIn > job.revision
    const outcome = job.garments.map(({ text, dots }) => {
      const again = labels.flatMap((label) => (label.text === text ? label.dots : []))
      const isSame = dots.every((dot, index) => dot === again[index])
      return {
        text,
        isMissing: told.missing.includes(text),
        isChanged: told.changed.includes(text),
        isTemplateChanged: told.isTemplateChanged,
        isSame,
      }
    })
    expect({ trail, outcome }).toEqual({
      trail,
      outcome: job.garments.map(({ id, text, name }) => {
        const now = model.garments.get(id)?.name
        const [isMissing, isChanged] = [!now, now !== undefined && now !== name]
        const isSame = !isMissing && !isChanged && !isTemplateChanged
        return { text, isMissing, isChanged, isTemplateChanged, isSame }
      }),
    })
    if (labels.length > 0) noteRepeated(labels)
  }

  async function work(): Promise<void> {
    const place = random.below(model.garments.size)
    const garment = [...model.garments.values()][place]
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
    const choice = random.below(13)
    if (choice < 4) await work()
    else if (choice < 6) await print()
    else if (choice === 6) {
      await factory.save()
      model.noteSaved()
    } else if (choice < 9) {
      note(await desk.revise())
      await factory.sync()
      if (random.below(3)) await switchOver()
    } else if (choice === 9) await switchOver()
    else if (choice === 10) await leave()
    else if (choice === 11) await reprint()
    else if (choice === 12) await repeatOlder()
    await check()
  }
  if (factory.reprint) {
    await switchOver()
    await check()
    await reprint()
    await repeatOlder()
  }
  await factory.save()
}
