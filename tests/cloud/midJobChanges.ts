import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { expect } from 'vitest'
import type { Project } from '@/core/document/records'
import { storeOf } from '../harness/mainWindow'
import { pressCloseButton } from '../harness/previewWindow'
import type { RunningProgram } from '../harness/startProgram'
import { signIn, syncFully, valueOf } from './cloudSteps'
import type { LiveProgram } from './liveCloud'
import type { StandInCloud } from './standIn/standInCloud'

export const OPERATOR = 'brenvik-print'
/** Of the same team: the computer keeps one of the two. */
export const REPLACEMENT = 'brenvik-design'
const OTHER = 'ningbo-print'
const DAY_MS = 24 * 60 * 60_000

interface PrintingProgram extends LiveProgram {
  cloud: StandInCloud
  /** Null when the main window prints. */
  preview: Page | null
  /** What the user could go on to. */
  next: { task: string; shared: string; file: string }
}

/**
 * Names just what the tests call inside the page. Such a callback runs there and not in the test,
 * so ids and paths are handed over as arguments instead of being captured.
 */
export interface ProjectStore {
  openCloudTask: (id: string) => Promise<{ ok: boolean }>
  openCloudDistribution: (id: string) => Promise<{ ok: boolean }>
  openProject: (path: string) => Promise<boolean>
  newProject: () => Promise<boolean>
  save: () => Promise<boolean>
  snapshot: () => Project
}

/** What can happen while a printer works. Where the page would ask first, it has been told to go on. */
export const CHANGES: Record<string, (program: PrintingProgram) => unknown> = {
  login: ({ api, cloud }) => signIn(api.cloud, cloud, OTHER),
  logout: ({ api }) => api.cloud.logout(),
  switch: async ({ api, cloud }) => {
    // Signed in without becoming current, so that the switch is a step of its own and not part of
    // the login.
    const accountKey = await signIn(api.cloud, cloud, OTHER, { activate: false })
    valueOf(await api.cloud.switchIdentity({ kind: 'account', accountKey }))
  },
  'account added': ({ api, cloud }) => signIn(api.cloud, cloud, OTHER, { activate: false }),
  'account replaced': async ({ api, cloud }) => {
    // Read at the moment of the change. If the local identity is current there is no account to
    // replace, and the key stays undefined.
    const { identity } = await api.cloud.getState()
    const replaceAccountKey = identity.kind === 'account' ? identity.accountKey : undefined
    await signIn(api.cloud, cloud, REPLACEMENT, { replaceAccountKey })
  },
  'computer unbound': ({ api, cloud }) => {
    // The reason goes with the revocation, which sets this case apart from 'login lost' below.
    cloud.revokeLogin(OPERATOR, 'DEVICE_UNBOUND')
    return syncFully(api.cloud)
  },
  'login lost': ({ api, cloud }) => {
    cloud.revokeLogin(OPERATOR)
    return syncFully(api.cloud)
  },
  'right withdrawn': ({ api, cloud }) => {
    cloud.changeRights(OPERATOR, { 'print.print': false })
    return syncFully(api.cloud)
  },
  'next task': async ({ page, next }) =>
    (await projectOf(page)).evaluate((store, id) => store.openCloudTask(id), next.task),
  'shared template': async ({ page, next }) =>
    (await projectOf(page)).evaluate((store, id) => store.openCloudDistribution(id), next.shared),
  'other project': async ({ page, next }) =>
    (await projectOf(page)).evaluate((store, path) => store.openProject(path), next.file),
  'project closed': async ({ page }) =>
    (await projectOf(page)).evaluate((store) => store.newProject()),
  'clock set back': ({ page, preview }) => shiftClock(preview ?? page, -DAY_MS),
  'clock set forward': ({ page, preview }) => shiftClock(preview ?? page, DAY_MS),
  'page reloaded': ({ page }) => page.evaluate(() => void setTimeout(() => location.reload())),
  'main window closed': ({ program }) => program.closeMainWindow(),
  'preview closed': ({ preview }) => preview && pressCloseButton(preview),
  'plug pulled': ({ program }) => program.killHard(),
}

export const projectOf = (page: Page) => storeOf<ProjectStore>(page, 'project')

/**
 * Moves the time of one page only. A date made without arguments and Date.now() shift by byMs,
 * while a date made from a given value and calls such as Date.parse stay as they are, so stored
 * times still read the same. Reloading the page ends it.
 */
export function shiftClock(page: Page, byMs: number): Promise<void> {
  return page.evaluate((shift) => {
    // The proxy must reach the earlier Date through this name: by way of window.Date it would call
    // itself. It also means that a second shift adds to the first.
    const Clock = Date
    window.Date = new Proxy(Clock, {
      construct: (_, args) =>
        Reflect.construct(Clock, args.length > 0 ? args : [Clock.now() + shift]),
      get: (_, name) => (name === 'now' ? () => Clock.now() + shift : Reflect.get(Clock, name)),
    })
  }, byMs)
}

/** Keeps whatever the program asks about. */
export async function goOn(program: RunningProgram): Promise<void> {
  for (;;) {
    const { options, click, pick } = await program.dialogs.next()
    // Looks for a label that says restore, save, reload or keep waiting, and clicks the first that
    // fits. A dialog without one, such as a file chooser, is answered with null.
    const button = options.buttons?.find((text) => /恢复|保存|重新载入|继续等待/.test(text))
    if (button) click(button)
    else pick(null)
  }
}

/** Settles when no job is under way. */
export async function jobEnded(dataFolder: string): Promise<void> {
  const folder = join(dataFolder, 'print-journal')
  // Searches the notes as plain text, so a line that is only half written does not break the
  // check. With no notes in the folder every() is true at once, so this makes sense only after a
  // job has begun.
  const hasEnded = () =>
    readdirSync(folder)
      .filter((name) => name.endsWith('.notes'))
      .every((name) => readFileSync(join(folder, name), 'utf8').includes('"outcome"'))
  await expect.poll(hasEnded, { timeout: 180_000 }).toBe(true)
}
