/*
 * Lets several printers work through one order and reads back what came out on their labels.
 * `publishOrder` builds the project and publishes it as a task or as a shared template, and
 * answers the same two functions for either, so a test can revise the order and count its pieces
 * without knowing the kind. `printersOf` supplies the logins, `openOrder` and `saveAndSignOut`
 * frame each person's turn, and `labelsIn` turns printed bytes into articles and pictures of
 * numbers.
 */
import type { Page } from 'puppeteer-core'
import { expect } from 'vitest'
import type { Project, VariableSource } from '@/core/document/records'
import { newElement } from '@/core/templates/newElement'
import { orderProject } from '@/testing/orderProject'
import { MOCK_IDS } from '@main/services/cloud/demo/fixtures/fixedValues'
import { distributionRequest, revisionRequest, taskRequest, valueOf } from '../cloud/cloudSteps'
import type { LiveProgram } from '../cloud/liveCloud'
import type { StandInCloud } from '../cloud/standIn/standInCloud'
import type { TestClient } from '../cloud/useClient'
import {
  chooseCloudMenu,
  openSharedTemplate,
  openTaskRow,
  roleGone,
  roleText,
} from '../harness/cloudScreens'
import { clickRole } from '../harness/controlBar'
import { openFileName, pressCtrl } from '../harness/mainWindow'
import { scan } from '../printing/scanner'
import { readTsplBitmaps } from '../printing/tsplBitmaps'
import { LIMITS } from './clientOffice'
import { UNBOUND } from './numberedProject'
import type { usePrintPoint } from './printPoint'

/** One order that several people of a print point print in turn. */
export const ORDER = '冬季订单'
/** The smallest there is. */
export const BATCH = 10
/**
 * Millimetres on the label. The template places the number here and `labelsIn` reads the same box,
 * so both must go by this constant.
 */
const NUMBER_MM = { x: 26, y: 2, width: 20, height: 6 }
const DOTS_PER_MM = 8

export type Kind = 'task' | 'shared'
/** How many garments there are of each article. */
type Articles = Readonly<Record<string, number>>
export type Desk = LiveProgram & { readonly point: Awaited<ReturnType<typeof usePrintPoint>> }

export interface Label {
  readonly article: string
  /** The dots of its number. */
  readonly number: string
}

/** Each label says its article as a barcode, and a running number beside the name. */
function numberedOrder(articles: Articles, continues: boolean): Project {
  // The code stands for both name and barcode: `{ A: 12 }` becomes the row A, A, 12.
  const rows = Object.entries(articles).map(([code, pieces]) => [code, code, `${pieces}`])
  const project = orderProject(rows)
  const { elements } = project.templates[0]!
  const source: VariableSource = {
    ...UNBOUND,
    mode: 'serial',
    start: 1,
    step: 1,
    padLength: 3,
    increment: 'piece',
  }
  // Ends the name's width at 20, as the number begins at x 26.
  Object.assign(elements[0]!, { width: 20 })
  const size = { width: NUMBER_MM.width, height: NUMBER_MM.height }
  elements.push({ ...newElement('text', NUMBER_MM, size, elements), source })
  // Both indexes begin at zero, and only `enabled` differs between orders that continue and those
  // that don't.
  const serialContinuation = { enabled: continues, nextPieceIndex: 0, nextRowIndex: 0 }
  return { ...project, printConfig: { ...project.printConfig, serialContinuation } }
}

/** With `continues` the numbers go on from job to job. */
export async function publishOrder(
  office: TestClient,
  kind: Kind,
  articles: Articles,
  { continues = false } = {},
) {
  // Twelve of one article and eight of another make 20 planned pieces.
  const sum = (wanted: Articles) => Object.values(wanted).reduce((all, pieces) => all + pieces, 0)
  if (kind === 'task') {
    // `more` comes last, so a revision can add its task id and expected revision to an otherwise
    // equal request.
    const requestOf = (wanted: Articles, more = {}) =>
      taskRequest(numberedOrder(wanted, continues), {
        name: ORDER,
        plannedPieces: sum(wanted),
        ...more,
      })
    const { task, link } = valueOf(await office.publish(requestOf(articles)))
    return {
      printedPieces: async () => valueOf(await office.getProgress(task.id)).printedPieces,
      async revise(wanted: Articles, expectedRevision: number) {
        const request = requestOf(wanted, { existingTaskId: task.id, expectedRevision })
        // The link answered by the first publishing goes along with every revision.
        valueOf(await office.publish({ ...request, link }))
      },
    }
  }
  const request = distributionRequest(numberedOrder(articles, continues), ORDER)
  // Set for each recipient, in place of whatever limits the request came with.
  const recipients = request.recipients.map((recipient) => ({ ...recipient, limits: LIMITS }))
  const { distributions } = office
  const { id } = valueOf(await distributions.create({ ...request, recipients })).distribution
  return {
    printedPieces: async () => valueOf(await distributions.getUsageSummary(id)).totalPieces,
    async revise(wanted: Articles, expectedRevision: number) {
      const revision = revisionRequest(numberedOrder(wanted, continues), expectedRevision)
      valueOf(await distributions.publishRevision(id, revision))
    },
  }
}

/** Answers the login names of three colleagues. */
export async function printersOf(cloud: StandInCloud, office: TestClient): Promise<string[]> {
  // This account needs no creating; the loop adds the other two.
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

/** After a login. */
export async function openOrder({ page }: Desk, kind: Kind): Promise<void> {
  // It stands there after each login.
  await roleText(page, 'cloud-task-dialog')
  if (kind === 'task') return openTaskRow(page, ORDER)
  // The dialog has to be gone before the shared template is opened, whereas a task is picked while
  // it stands.
  await page.keyboard.press('Escape')
  await roleGone(page, 'cloud-task-dialog')
  await openSharedTemplate(page, ORDER)
}

export async function saveAndSignOut(page: Page): Promise<void> {
  await pressCtrl(page, 's')
  // The name ends in a star while there are unsaved changes. Signing out waits until the save has
  // taken it away.
  await expect.poll(() => openFileName(page)).not.toMatch(/ \*$/)
  await chooseCloudMenu(page, 'cloudLogout')
  await clickRole(page, 'cloud-logout-confirm-confirm')
  await roleGone(page, 'cloud-logout-confirm')
}

export function labelsIn(batch: Buffer): Promise<Label[]> {
  // Labels keep the order of the bitmaps, even if their scans finish in another.
  return Promise.all(
    readTsplBitmaps(batch).map(async (bitmap) => {
      // A label on which no barcode is found gets an empty article instead of failing here.
      const [article = ''] = await scan(bitmap)
      const { x, y, width, height } = NUMBER_MM
      let number = ''
      // At 8 dots per mm these are rows 16 to 63 and columns 208 to 367. The 48 rows of 160 dots
      // join into one string of 7680 characters, so two numbers are equal only if every dot of
      // them is.
      for (let row = y * DOTS_PER_MM; row < (y + height) * DOTS_PER_MM; row++) {
        for (let column = x * DOTS_PER_MM; column < (x + width) * DOTS_PER_MM; column++) {
          number += bitmap.isBlack(column, row) ? '#' : ' '
        }
      }
      return { article, number }
    }),
  )
}
