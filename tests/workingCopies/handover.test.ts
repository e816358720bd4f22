/*
 * Has several people print one order of 30 garments in parts, and checks that each garment gets
 * one label and each label a number of its own. In the first test they take turns at one computer;
 * in the second, two computers have the order open at once. `print` collects the labels that come
 * out, `booksOf` sums them up, and the service's own count is compared with them along the way.
 */
import type { Page } from 'puppeteer-core'
import { expect, it, vi } from 'vitest'
import { syncFully } from '../cloud/cloudSteps'
import { useSignedInClient } from '../cloud/useClient'
import { roleText, signInOnScreen } from '../harness/cloudScreens'
import { clickRole, stripMessage } from '../harness/controlBar'
import { projectInPage } from '../harness/mainWindow'
import { tickRow } from '../harness/sheet'
import {
  BATCH,
  labelsIn,
  openOrder,
  printersOf,
  publishOrder,
  saveAndSignOut,
  type Desk,
  type Label,
} from './orderDesk'
import { usePrintPoint } from './printPoint'

vi.setConfig({ testTimeout: 300_000 })

const ARTICLES = { COAT: 10, SHIRT: 12, SOCK: 8 }
/**
 * Has to stay the sum of `ARTICLES`: 10 + 12 + 8.
 */
const PIECES = 30

/** Lets so many batches out; a job that has more is stopped behind them. */
async function print({ page, api, point }: Desk, batches: number, stops = false): Promise<Label[]> {
  const labels: Label[] = []
  for (let batch = 1; batch <= batches; batch++) {
    const data = await point.printedBytes(async () => {
      // The stop is clicked only during the last batch, so the batches before it come out
      // undisturbed.
      if (stops && batch === batches) await clickRole(page, 'direct-print-stop')
    })
    labels.push(...(await labelsIn(data)))
  }
  await stripMessage(page, stops ? 'stopped' : 'completed')
  // The service's count is compared right after this, so the page's report of the job has to have
  // arrived.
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
  // A number that was given twice shows in the size of the set: 30 labels with one repeated number
  // give 29.
  return { pieces, numbers: new Set(labels.map(({ number }) => number)).size }
}

const WHOLE_ORDER = { pieces: ARTICLES, numbers: PIECES }

// All of them: EVERY_WAY=. npx vitest run THIS_FILE
const wanted = new RegExp(process.env.EVERY_WAY ?? 'brenvik task')
/**
 * The pattern is tested against texts such as "norlune shared". The default picks one of the four
 * ways, "shared" would pick two and "." picks all.
 */
const WAYS = (['brenvik', 'norlune'] as const)
  .flatMap((brand) => (['task', 'shared'] as const).map((kind) => ({ brand, kind })))
  .filter(({ brand, kind }) => wanted.test(`${brand} ${kind}`))

it.each(WAYS)(
  'three people of one computer print an order once ($brand, $kind)',
  async ({ brand, kind }) => {
    const { cloud, client: office } = await useSignedInClient('brenvik-admin')
    const { printedPieces } = await publishOrder(office, kind, ARTICLES)
    const [first = '', late = '', night = ''] = await printersOf(cloud, office)
    // Clearing quantities after a print is switched off, so the zeros expected at the end do not
    // rest on that setting.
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
      await saveAndSignOut(page)
    }

    // The order of these turns matters, since they share `labels`: whoever finds it empty is the
    // one who is asked. Two turns are stopped after a batch, and the third has to finish the order
    // within a single one.
    await takeTurn(first, 1, true)
    await takeTurn(late, 1, true)
    await takeTurn(night, 1, false)
    expect(booksOf(labels)).toEqual(WHOLE_ORDER)
    await signInOnScreen(page, first)
    await openOrder(desk, kind)
    // Signing in the first person again shows that his copy also counts what the other two printed
    // after him.
    const { rows } = (await projectInPage(page)).sheet
    expect(rows.map(({ cells }) => cells[2])).toEqual(['0', '0', '0'])
  },
)

it.each(WAYS)(
  'on another computer they read what is out, and go on behind its numbers ($brand, $kind)',
  async ({ brand, kind }) => {
    const { cloud, client: office } = await useSignedInClient('brenvik-admin')
    const { printedPieces } = await publishOrder(office, kind, ARTICLES)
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
    // Both desks are open before anything is printed, so each copy starts with the whole order and
    // learns of the other's labels only later.
    const [one, other] = [await openDesk(first), await openDesk(late)]
    const labels: Label[] = []

    // With ten to a batch, the first desk prints 10 coats. The other unticks row 0 and prints 10
    // shirts, the first unticks row 1 and prints the 8 socks, and the other unticks row 2 and
    // prints the last 2 shirts. That makes 10, 12 and 8.
    await clickRole(one.page, 'start-print')
    labels.push(...(await print(one, 1, true)))
    await clickRole(other.page, 'start-print')
    expect(await chooseRows(other.page)).toContain('10 张')
    // He has not chosen yet.
    await clickRole(other.page, 'start-print')
    expect(await chooseRows(other.page)).toContain('10 张')
    await tickRow(other.page, 0)
    await clickRole(other.page, 'start-print')
    labels.push(...(await print(other, 1, true)))
    // Counts both desks together, although each was stopped after a single batch.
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
