import type { Page } from 'puppeteer-core'
import { expect, it, vi } from 'vitest'
import type { Project, VariableSource } from '@/core/document/records'
import { newElement } from '@/core/templates/newElement'
import { orderProject } from '@/testing/orderProject'
import { MOCK_IDS } from '@main/services/cloud/demo/fixtures/fixedValues'
import { distributionRequest, syncFully, taskRequest, valueOf } from '../cloud/cloudSteps'
import type { LiveProgram } from '../cloud/liveCloud'
import type { StandInCloud } from '../cloud/standIn/standInCloud'
import { useSignedInClient, type TestClient } from '../cloud/useClient'
import {
  chooseCloudMenu,
  openSharedTemplate,
  openTaskRow,
  roleGone,
  roleText,
  signInOnScreen,
} from '../harness/cloudScreens'
import { clickRole, stripMessage } from '../harness/controlBar'
import { openFileName, pressCtrl, projectInPage } from '../harness/mainWindow'
import { tickRow } from '../harness/sheet'
import { scan } from '../printing/scanner'
import { readTsplBitmaps, type PrintedBitmap } from '../printing/tsplBitmaps'
import { UNBOUND } from './numberedProject'
import { usePrintPoint } from './printPoint'

vi.setConfig({ testTimeout: 300_000 })

const ORDER = '冬季订单'
/** The smallest there is. */
const BATCH = 10
const ARTICLES = { COAT: 10, SHIRT: 12, SOCK: 8 }
const PIECES = 30
const NUMBER_MM = { x: 26, y: 2, width: 20, height: 6 }
const DOTS_PER_MM = 8
type Kind = 'task' | 'shared'

/** Each label says its article as a barcode, and a running number beside the name. */
function numberedOrder(): Project {
  const rows = Object.entries(ARTICLES).map(([code, pieces]) => [code, code, `${pieces}`])
  const project = orderProject(rows)
  const { elements } = project.templates[0]!
  const source: VariableSource = {
    ...UNBOUND,
    mode: 'serial',
    start: 1,
    step: 1,
    padLength: 2,
    increment: 'piece',
  }
  Object.assign(elements[0]!, { width: 20 })
  const size = { width: NUMBER_MM.width, height: NUMBER_MM.height }
  elements.push({ ...newElement('text', NUMBER_MM, size, elements), source })
  return project
}

async function publish(office: TestClient, kind: Kind): Promise<() => Promise<number>> {
  if (kind === 'task') {
    const request = taskRequest(numberedOrder(), { name: ORDER, plannedPieces: PIECES })
    const { task } = valueOf(await office.publish(request))
    return async () => valueOf(await office.getProgress(task.id)).printedPieces
  }
  const { distribution } = valueOf(
    await office.distributions.create(distributionRequest(numberedOrder(), ORDER)),
  )
  const { getUsageSummary } = office.distributions
  return async () => valueOf(await getUsageSummary(distribution.id)).totalPieces
}

async function printersOf(cloud: StandInCloud, office: TestClient): Promise<string[]> {
  const names = ['brenvik-print']
  for (const localName of ['late', 'night']) {
    const member = { localName, displayName: localName, printPointId: MOCK_IDS.factoryA }
    const { user } = valueOf(await office.team.createUser({ ...member, role: 'printer' }))
    Object.assign(cloud.logins.account(user.loginName), {
      mustChangePassword: false,
      password: cloud.passwords.password,
    })
    names.push(user.loginName)
  }
  return names
}

type Point = Awaited<ReturnType<typeof usePrintPoint>>

type Desk = LiveProgram & { readonly point: Point }

async function openOrder({ page }: Desk, kind: Kind): Promise<void> {
  // It stands there after each login.
  await roleText(page, 'cloud-task-dialog')
  if (kind === 'task') return openTaskRow(page, ORDER)
  await page.keyboard.press('Escape')
  await roleGone(page, 'cloud-task-dialog')
  await openSharedTemplate(page, ORDER)
}

interface Label {
  readonly article: string
  /** The dots of its number. */
  readonly number: string
}

async function labelOf(bitmap: PrintedBitmap): Promise<Label> {
  const [article = ''] = await scan(bitmap)
  const { x, y, width, height } = NUMBER_MM
  let number = ''
  for (let row = y * DOTS_PER_MM; row < (y + height) * DOTS_PER_MM; row++) {
    for (let column = x * DOTS_PER_MM; column < (x + width) * DOTS_PER_MM; column++) {
      number += bitmap.isBlack(column, row) ? '#' : ' '
    }
  }
  return { article, number }
}

/** Lets so many batches out; a job that has more is stopped behind them. */
async function print({ page, api, point }: Desk, batches: number, stops = false): Promise<Label[]> {
  const labels: Label[] = []
  for (let batch = 1; batch <= batches; batch++) {
    const data = await point.printedBytes(async () => {
      if (stops && batch === batches) await clickRole(page, 'direct-print-stop')
    })
    labels.push(...(await Promise.all(readTsplBitmaps(data).map(labelOf))))
  }
  await stripMessage(page, stops ? 'stopped' : 'completed')
  await syncFully(api.cloud)
  return labels
}

/** Answers what it said. Its user does not print all of it again, but chooses his rows. */
async function chooseRows(page: Page): Promise<string> {
  const text = await roleText(page, 'print-confirmation')
  await clickRole(page, 'print-confirmation-action')
  return text
}

/** What hangs on the garments. */
function booksOf(labels: readonly Label[]) {
  const pieces = Object.fromEntries(
    Object.keys(ARTICLES).map((code) => [
      code,
      labels.filter(({ article }) => article === code).length,
    ]),
  )
  return { pieces, numbers: new Set(labels.map(({ number }) => number)).size }
}

const WHOLE_ORDER = { pieces: ARTICLES, numbers: PIECES }

// All of them: EVERY_WAY=. npx vitest run THIS_FILE
const wanted = new RegExp(process.env.EVERY_WAY ?? 'brenvik task')
const WAYS = (['brenvik', 'norlune'] as const)
  .flatMap((brand) => (['task', 'shared'] as const).map((kind) => ({ brand, kind })))
  .filter(({ brand, kind }) => wanted.test(`${brand} ${kind}`))

it.each(WAYS)(
  'three people of one computer print an order once ($brand, $kind)',
  async ({ brand, kind }) => {
    const { cloud, client: office } = await useSignedInClient('brenvik-admin')
    const printedPieces = await publish(office, kind)
    const [first = '', late = '', night = ''] = await printersOf(cloud, office)
    const point = await usePrintPoint(cloud, brand === 'norlune' ? brand : undefined, {
      printBatchSize: BATCH,
      autoClearQtyAfterPrint: false,
    })
    const desk = { ...(await point.start()), point }
    const { page } = desk
    const labels: Label[] = []

    async function takeTurn(loginName: string, batches: number, stops: boolean) {
      await signInOnScreen(page, loginName)
      await openOrder(desk, kind)
      await clickRole(page, 'start-print')
      // Only the first of them is asked: the others know what is out.
      if (kind === 'shared' && labels.length === 0) {
        await roleText(page, 'print-confirmation')
        await clickRole(page, 'print-confirm')
      }
      labels.push(...(await print(desk, batches, stops)))
      expect(await printedPieces()).toBe(labels.length)
      await pressCtrl(page, 's')
      await expect.poll(() => openFileName(page)).not.toMatch(/ \*$/)
      await chooseCloudMenu(page, 'cloudLogout')
      await clickRole(page, 'cloud-logout-confirm-confirm')
      await roleGone(page, 'cloud-logout-confirm')
    }

    await takeTurn(first, 1, true)
    await takeTurn(late, 1, true)
    await takeTurn(night, 1, false)
    expect(booksOf(labels)).toEqual(WHOLE_ORDER)
    await signInOnScreen(page, first)
    await openOrder(desk, kind)
    const { rows } = (await projectInPage(page)).sheet
    expect(rows.map(({ cells }) => cells[2])).toEqual(['0', '0', '0'])
  },
)

it.each(WAYS)(
  'on another computer they read what is out, and go on behind its numbers ($brand, $kind)',
  async ({ brand, kind }) => {
    const { cloud, client: office } = await useSignedInClient('brenvik-admin')
    const printedPieces = await publish(office, kind)
    const [first = '', late = ''] = await printersOf(cloud, office)
    const openDesk = async (loginName: string): Promise<Desk> => {
      // Of a shared template the service tells nobody else.
      if (kind === 'shared') cloud.changeRights(loginName, { 'distributions.view_usage': true })
      const brandOf = brand === 'norlune' ? brand : undefined
      const point = await usePrintPoint(cloud, brandOf, { printBatchSize: BATCH })
      const desk = { ...(await point.start()), point }
      await signInOnScreen(desk.page, loginName)
      await openOrder(desk, kind)
      return desk
    }
    const [one, other] = [await openDesk(first), await openDesk(late)]
    const labels: Label[] = []

    await clickRole(one.page, 'start-print')
    labels.push(...(await print(one, 1, true)))
    await clickRole(other.page, 'start-print')
    expect(await chooseRows(other.page)).toContain('10 张')
    await tickRow(other.page, 0)
    await clickRole(other.page, 'start-print')
    labels.push(...(await print(other, 1, true)))
    expect(await printedPieces()).toBe(2 * BATCH)

    await clickRole(one.page, 'start-print')
    expect(await chooseRows(one.page)).toContain('10 张')
    await tickRow(one.page, 1)
    await clickRole(one.page, 'start-print')
    labels.push(...(await print(one, 1)))
    await clickRole(other.page, 'start-print')
    expect(await chooseRows(other.page)).toContain('8 张')
    await tickRow(other.page, 2)
    await clickRole(other.page, 'start-print')
    labels.push(...(await print(other, 1)))
    expect(booksOf(labels)).toEqual(WHOLE_ORDER)
    expect(await printedPieces()).toBe(PIECES)
  },
)
