/*
 * Plays random handovers of an order between three people and two computers, and checks after each
 * print that no garment has two labels and no number occurs twice. `articles` holds what is
 * ordered and `labels` what came out; `missing` is the difference, and it steers which rows a
 * person chooses. Office revisions and changed rights come in between. The choices come from a
 * seed, and `trail` records the steps so that a failure can be followed.
 */
import { appendFileSync } from 'node:fs'
import { expect, it, vi } from 'vitest'
import { handoverTexts as texts } from '@/config/handoverTexts'
import { seededRandom } from '@/testing/seededRandom'
import { syncFully } from '../cloud/cloudSteps'
import { useSignedInClient } from '../cloud/useClient'
import { role, roleGone, roleText, signInOnScreen } from '../harness/cloudScreens'
import { clickRole, stripMessage } from '../harness/controlBar'
import { projectInPage } from '../harness/mainWindow'
import { tickRow, typeInCell } from '../harness/sheet'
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

vi.setConfig({ testTimeout: 3_600_000 })

// By hand: ORDERS=4 SEED=1 EVERY_WAY=. STEPS=16 TRAIL=steps.txt npx vitest run THIS_FILE
const ORDERS = Number(process.env.ORDERS ?? 0)
/**
 * Seeds run upwards from here. To repeat a single order, set SEED to the number at the end of its
 * first trail entry and ORDERS to 1.
 */
const FIRST_SEED = Number(process.env.SEED ?? 1)
const STEPS = Number(process.env.STEPS ?? 16)
const wanted = new RegExp(process.env.EVERY_WAY ?? 'brenvik task cleared')
const WAYS = (['brenvik', 'norlune'] as const).flatMap((brand) =>
  (['task', 'shared'] as const).flatMap((kind) =>
    (['cleared', 'kept'] as const).map((quantities) => ({ brand, kind, quantities })),
  ),
)

const CONFIRMATION = 'print-confirmation'
const CHOICE = role(`${CONFIRMATION}-action`)
const PRINTING = '[data-role="direct-print-status"][data-state="printing"]'
/** Time for a copy that nobody has begun to go over to its next revision by itself. */
const SWITCH_MS = 1500

interface Place extends Desk {
  who: string | null
  /** Who has printed there last, and has not left since. */
  printedBy: string | null
}

// Without ORDERS the whole test is skipped. The filter joins the values in the order of their
// keys, so the pattern sees "brenvik task cleared".
it.skipIf(ORDERS === 0).each(WAYS.filter((way) => wanted.test(Object.values(way).join(' '))))(
  'people come and go, and each garment has one label ($brand, $kind, $quantities)',
  async (way) => {
    for (let seed = FIRST_SEED; seed < FIRST_SEED + ORDERS; seed++) await followPeople(way, seed)
  },
)

/** Three people and two computers. Whoever is asked counts the garments, and prints what is missing. */
async function followPeople({ brand, kind, quantities }: (typeof WAYS)[number], seed: number) {
  const random = seededRandom(seed)
  const trail = [`${brand} ${kind} ${quantities} ${seed}`]
  const { cloud, client: office } = await useSignedInClient('brenvik-admin')
  const articles: Record<string, number> = {}
  // Gives 9 to 24 pieces of each article.
  for (const code of ['COAT', 'SHIRT', 'SOCK']) articles[code] = 9 + random.below(16)
  const order = await publishOrder(office, kind, articles, { continues: true })
  const people = await printersOf(cloud, office)
  for (const who of people) cloud.changeRights(who, { 'distributions.view_usage': true })
  const mayPrint = new Set(people)
  const labels: Label[] = []
  // Counts along with the service. `takeRevision` compares the pages with it, so it has to change
  // together with each `order.revise`.
  let revision = 1

  const places: Place[] = []
  for (let computers = 2; computers > 0; computers--) {
    const point = await usePrintPoint(cloud, brand === 'norlune' ? brand : undefined, {
      printBatchSize: BATCH,
      autoClearQtyAfterPrint: quantities === 'cleared',
    })
    places.push({ ...(await point.start()), point, who: null, printedBy: null })
  }

  function note(step: string): void {
    const books = Object.entries(articles).map(
      ([code, all]) => `${code} ${all - missing(code)}/${all}`,
    )
    trail.push(`${step} (${books.join(', ')})`)
    // Written at once, so the steps can be read while the test runs and remain if it hangs.
    if (process.env.TRAIL) appendFileSync(process.env.TRAIL, `${trail.at(-1)}\n`)
  }

  // Turns negative when an article has more labels than garments: 12 ordered and 13 printed give
  // -1, which `print` reports as doubled.
  function missing(code: string): number {
    return articles[code]! - labels.filter(({ article }) => article === code).length
  }

  const isDone = () => Object.keys(articles).every((code) => missing(code) <= 0)
  const revisionIn = async ({ page }: Place) =>
    ((await projectInPage(page)).cloud as { revision: number }).revision

  async function takeTurn(place: Place): Promise<void> {
    if (place.who) await saveAndSignOut(place.page)
    // `place.who` still names the person who has just signed out, so he is left out as well and
    // somebody else comes. With three people and two places at least one is always free.
    const free = people.filter((who) => places.every((other) => other.who !== who))
    Object.assign(place, { who: random.pick(free), printedBy: null })
    note(`${place.who} comes to computer ${places.indexOf(place) + 1}`)
    await signInOnScreen(place.page, place.who!)
    await syncFully(place.api.cloud)
    await openOrder(place, kind)
    await takeRevision(place)
  }

  async function takeRevision(place: Place): Promise<void> {
    const { page, api, who } = place
    await syncFully(api.cloud)
    // Why he may not print stands in the place of the offer.
    if (who === null || !mayPrint.has(who)) return
    const button = role(`cloud-${kind}-switch`)
    const isOffered = async () => (await page.$(button)) !== null
    const isOver = async () => (await revisionIn(place)) === revision
    // A copy either goes over by itself or offers a button. Even when the offer shows, the wait
    // below leaves time for the switch without a click, and only then is the button used.
    await expect.poll(async () => (await isOver()) || (await isOffered())).toBe(true)
    await new Promise((resolve) => setTimeout(resolve, SWITCH_MS))
    if (await isOver()) return
    const dialog = kind === 'task' ? 'cloud-switch-confirm' : 'cloud-shared-switch-confirm'
    await page.click(button)
    await clickRole(page, `${dialog}-confirm`)
    await roleGone(page, dialog)
  }

  async function revise(): Promise<void> {
    const code = random.below(2) ? `HAT${revision}` : random.pick(Object.keys(articles))!
    // Quantities only grow, by 1 to 19, so a revision never makes `missing` negative; only
    // printing too much can.
    articles[code] = (articles[code] ?? 0) + 1 + random.below(19)
    // Passes the revision that this one follows and then counts on: at revision 1 the office may
    // add HAT1, and the pages are expected to reach 2.
    await order.revise(articles, revision++)
    note(`revision ${revision}`)
    for (const place of places) await takeRevision(place)
  }

  async function changeRight(who: string): Promise<void> {
    // `delete` is true if he had the right, so each call turns it around.
    const isAllowed = !mayPrint.delete(who)
    if (isAllowed) mayPrint.add(who)
    cloud.changeRights(who, { 'print.print': isAllowed })
    note(`${who} ${isAllowed ? 'may' : 'may not'} print`)
    // Somebody without the right is passed over by `takeRevision`. Once he has it back, he may
    // still have to catch up with a revision.
    for (const place of places) await takeRevision(place)
  }

  async function chooseRows({ page }: Place): Promise<void> {
    for (const [index, { cells, checked }] of (await projectInPage(page)).sheet.rows.entries()) {
      const left = missing(cells[0]!)
      // The comparison with 0 binds first: the row is clicked only if its tick differs from
      // whether pieces are left.
      if (checked !== left > 0) await tickRow(page, index)
      // Row 1 of the sheet is the header, so the row with index 0 is addressed as C2.
      if (left > 0 && cells[2] !== `${left}`) await typeInCell(page, 'C', index + 2, `${left}`)
    }
  }

  /** False: he has read that all is out. */
  async function start(place: Place): Promise<boolean> {
    const { page } = place
    // Runs twice at most. At the first question he closes the dialog and sets his rows by the
    // labels counted so far; if he is asked again, he confirms.
    for (let isAsked = false; ; isAsked = true) {
      await clickRole(page, 'start-print')
      // Either a question or the running job may follow the click, so both are awaited at once.
      await page.waitForSelector(`${role(CONFIRMATION)}, ${PRINTING}`)
      if (!(await page.$(role(CONFIRMATION)))) return true
      const text = await roleText(page, CONFIRMATION)
      note(`${place.who} reads: ${text}`)
      if (isAsked) {
        await clickRole(page, 'print-confirm')
        return true
      }
      const chooses = text.includes(texts.chooseRows)
      if (chooses) await page.locator(`${CHOICE}::-p-text(${texts.chooseRows})`).click()
      else await page.keyboard.press('Escape')
      await roleGone(page, CONFIRMATION)
      if (isDone()) return false
      await chooseRows(place)
    }
  }

  async function print(place: Place, stops: boolean): Promise<void> {
    const { page, point, api, who } = place
    // Nobody prints once more what he has just printed himself.
    if (isDone() && place.printedBy === who) return
    if (await page.$(`${role('start-print')}:disabled`)) return
    if (!(await start(place))) return
    const { rows } = (await projectInPage(page)).sheet
    // Only ticked rows count, and an empty cell adds 0.
    const planned = rows.reduce((sum, row) => sum + (row.checked ? Number(row.cells[2]) : 0), 0)
    // A job that fits into one batch is left to finish, since there is nothing behind it to stop.
    // If 27 are planned and a batch is 10, a stopped job ends after 10 labels and any other after
    // 27.
    const isStopped = stops && planned > BATCH
    const before = labels.length
    const end = before + (isStopped ? BATCH : planned)
    while (labels.length < end) {
      const stop = async () => isStopped && clickRole(page, 'direct-print-stop')
      labels.push(...(await labelsIn(await point.printedBytes(stop))))
    }
    await stripMessage(page, isStopped ? 'stopped' : 'completed')
    place.printedBy = who
    note(`${who} prints ${labels.length - before} of ${planned}`)
    await syncFully(api.cloud)
    const twice = labels.length - new Set(labels.map(({ number }) => number)).size
    const doubled = Object.keys(articles).filter((code) => missing(code) < 0)
    // The trail stands on both sides and so always matches; it is there to be printed when one of
    // the other values differs.
    expect([trail, doubled, twice, await order.printedPieces()]).toEqual([
      trail,
      [],
      0,
      labels.length,
    ])
  }

  for (let step = 0; step < STEPS; step++) {
    const place = random.pick(places)!
    // Of ten numbers, 0 to 2 bring another person, 3 to 7 print, 8 revises the order and 9 changes
    // a right. At a computer where nobody has signed in yet, somebody comes first whatever the
    // number. Four prints in five ask for a stop.
    const choice = random.below(10)
    if (place.who === null || choice < 3) await takeTurn(place)
    else if (choice < 8) await print(place, random.below(5) > 0)
    else if (choice === 8) await revise()
    else await changeRight(place.who)
  }
}
