/*
 * Sets up the two sides that the working copy tests need: an office that publishes and a computer
 * that prints. `usePrintPoint` prepares scratch folders, preferences and a spooler, and answers
 * functions that run the program on them. `useSharedTemplate` builds on it: it publishes revision
 * 1 first, then starts the program and signs the operator in.
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import type { Project } from '@/core/document/records'
import { orderProject } from '@/testing/orderProject'
import { scratchFolder } from '@/testing/scratchFolder'
import {
  distributionRequest,
  revisionRequest,
  signIn,
  syncFully,
  valueOf,
} from '../cloud/cloudSteps'
import { useLiveProgram } from '../cloud/liveCloud'
import type { StandInCloud } from '../cloud/standIn/standInCloud'
import { useSignedInClient } from '../cloud/useClient'
import { useProgram } from '../harness/useProgram'
import { PRINTER } from '../printing/openShop'
import { useSpooler } from '../printing/useSpooler'

export const SHARED_NAME = '常用吊牌'

/** Two articles without quantities, whose codes tell the revision. */
export function revisionProject(revision: number): Project {
  // `revisionProject(7)` has R7-1001 and R7-1002, so a code on the page is enough to know which
  // revision is open.
  return orderProject([
    ['羽绒服', `R${revision}-1001`, ''],
    ['衬衫', `R${revision}-1002`, ''],
  ])
}

/** A computer with a printer and a desktop. Each `start` is another run of the program on it. */
export async function usePrintPoint(cloud: StandInCloud, brand?: 'norlune', more = {}) {
  const [dataFolder, desktop, config] = [scratchFolder(), scratchFolder(), scratchFolder()]
  // `more` is spread last and can override both the printer and the clearing of quantities.
  const preferences = { printerName: PRINTER, autoClearQtyAfterPrint: true, ...more }
  writeFileSync(join(dataFolder, 'config.json'), JSON.stringify({ preferences }))
  // On Linux the desktop is looked up in this file, under the folder that `XDG_CONFIG_HOME` names.
  // Thus the real desktop is left alone.
  writeFileSync(join(config, 'user-dirs.dirs'), `XDG_DESKTOP_DIR="${desktop}"\n`)
  const { env, ...spooler } = await useSpooler(dataFolder, [PRINTER])
  const options = {
    brand,
    dataFolder,
    env: { ...env, VELMORA_CLOUD_URL: cloud.url, XDG_CONFIG_HOME: config },
  }
  // Each run gets the same data folder and desktop, so it finds what an earlier one left there.
  const start = (...files: string[]) => useLiveProgram(cloud, { ...options, files })
  /** For a start that asks something first. */
  const launch = (...files: string[]) => useProgram({ ...options, files })
  return { ...spooler, dataFolder, desktop, start, launch }
}

/** An office that has shared a template, and a print operator who is signed in and has it. */
export async function useSharedTemplate(brand?: 'norlune', preferences = {}) {
  const { cloud, client } = await useSignedInClient('brenvik-admin')
  const office = client.distributions
  const limits = { allowQtyEdit: true, allowCellEdit: false, allowExport: true }
  const request = distributionRequest(revisionProject(1), SHARED_NAME)
  const recipients = request.recipients.map((recipient) => ({ ...recipient, limits }))
  const { id } = valueOf(await office.create({ ...request, recipients })).distribution
  const point = await usePrintPoint(cloud, brand, preferences)
  const live = await point.start()
  await signIn(live.api.cloud, cloud, 'brenvik-print')
  const sync = () => syncFully(live.api.cloud)

  async function publish(revision: number): Promise<void> {
    // The office expects the revision before this one: `publish(2)` sends 1. Revisions therefore
    // have to be published in turn, without gaps.
    valueOf(
      await office.publishRevision(id, revisionRequest(revisionProject(revision), revision - 1)),
    )
    await sync()
  }

  return { ...point, ...live, cloud, office, team: client.team, id, sync, publish }
}

export async function shownText(page: Page, text: string): Promise<void> {
  // The function runs inside the page and can't see `text`, which is why it is handed over as an
  // argument.
  await page.waitForFunction((part) => document.body.innerText.includes(part), {}, text)
}
