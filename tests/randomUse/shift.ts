import { readFileSync } from 'node:fs'
import { basename } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import type { Page } from 'puppeteer-core'
import { expect, vi } from 'vitest'
import { parseProject } from '@/core/document/parseProject'
import { isPointer, parseSharedLink } from '@/core/document/sharedLink'
import { DEFAULT_COLUMN_WIDTH } from '@/core/sheet/gridGeometry'
import type { useProjectStore } from '@/stores/project/projectStore'
import type { Random } from '@/testing/seededRandom'
import { signIn } from '../harness/demonstration'
import { collectErrors } from '../harness/designer'
import { loggedErrors } from '../harness/log'
import { openFileName, pressCtrl, projectInPage, shownFile, storeOf } from '../harness/mainWindow'
import { clickMenuEntry } from '../harness/menus'
import type { NativeDialog } from '../harness/nativeDialogs'
import type { RunningProgram } from '../harness/startProgram'
import { useProgram } from '../harness/useProgram'
import { chooseGesture } from './gestures'
import { leaveDialogs } from './leaveDialogs'
import type { Workplace } from './workplace'

export interface Shift {
  workplace: Workplace
  random: Random
  /** Null: nobody signs in. */
  loginName: string | null
  durationMs: number
  /** Hears of every step before it is taken. */
  note: (step: string) => void
}

/** One in so many gestures is followed by leaving all dialogs. */
const LEAVING_ODDS = 25
/** The same for closing the preview, which else would take a share of the gestures for good. */
const PREVIEW_ODDS = 30
/** The same for a pause, in which an export or a job comes to its end: half of the time in all. */
const PAUSE_ODDS = 100
const PAUSE_MS = 2500
const SAVING_PATIENCE = { timeout: 60_000, interval: 250 }

/** Starts the program with the sample, uses it at random, saves, and opens the saved file anew. */
export async function workShift(shift: Shift): Promise<void> {
  const { workplace, random, loginName, note } = shift
  const files = [workplace.projectPath('吊牌', { isFilled: true })]
  const program = useProgram({ ...workplace.start, files, warmsUp: true })
  const atRandom = (dialog: NativeDialog) => note(workplace.answerAtRandom(dialog, random))
  let answer = atRandom
  void answerDialogs(program, (dialog) => answer(dialog))
  const page = await program.mainPage()
  const errors = collectErrors(page)
  const expectNoErrors = () => expect([...errors, ...loggedErrors(program)].join('\n')).toBe('')
  await openFileName(page)
  await page.evaluate(keepProgramInReach)
  if (loginName) await signIn(page, loginName)

  await useAtRandom(shift, page, errors)
  expectNoErrors()

  const ownPath = workplace.projectPath('下班')
  answer = (dialog) => (dialog.kind === 'saveFile' ? dialog.pick(ownPath) : atRandom(dialog))
  const path = await vi.waitFor(() => save(page, ownPath, note), SAVING_PATIENCE)
  const { sheet, templates } = await projectInPage(page)
  expectNoErrors()
  await program.stop()
  expect(parseProject(readFileSync(path, 'utf8'))).toMatchObject({ project: { sheet, templates } })
  // What belongs to the cloud opens only for its account.
  if (path !== ownPath) return

  const next = useProgram({ ...workplace.start, dataFolder: undefined, files: [path] })
  const nextPage = await next.mainPage()
  await shownFile(nextPage, basename(path))
  // Opening widens a column that was never resized to its header.
  const columns = sheet.columns.map((column) =>
    column.width === DEFAULT_COLUMN_WIDTH ? { ...column, width: expect.any(Number) } : column,
  )
  expect(await projectInPage(nextPage)).toMatchObject({ sheet: { ...sheet, columns }, templates })
  expect(loggedErrors(next)).toEqual([])
  await next.stop()
}

/** Takes the next step towards a saved project. Answers its path, and throws until there is one. */
async function save(page: Page, ownPath: string, note: Shift['note']): Promise<string> {
  await leaveDialogs(page, note)
  await page.keyboard.press('Escape')
  const store = await storeOf<ReturnType<typeof useProjectStore>>(page, 'project')
  const state = await store.evaluate(({ filePath, isDirty, busy, lastSaveIssue, errorMessage }) => {
    return { filePath, isDirty, busy, lastSaveIssue, errorMessage }
  })
  const { cloud, sharedLink } = await projectInPage(page)
  const isOfCloud = cloud || isPointer(parseSharedLink(sharedLink))
  const path = isOfCloud && state.filePath ? state.filePath : ownPath
  if (state.filePath === path && !state.isDirty && !state.busy) return path
  if (state.filePath === path) await pressCtrl(page, 's')
  else if (!state.busy) {
    // A print point may not save under another name.
    await page.evaluate(() => api.cloud.logout())
    await clickMenuEntry(page, 'saveProjectAs')
  }
  throw new Error(`The project is not saved: ${JSON.stringify(state)}`)
}

async function useAtRandom({ random, durationMs, note }: Shift, main: Page, errors: string[]) {
  const closePreview = () => main.evaluate(() => api.window.close('preview'))
  let preview: Page | undefined
  for (const end = Date.now() + durationMs; Date.now() < end && errors.length === 0;) {
    if (random.below(PAUSE_ODDS) === 0) await sleep(PAUSE_MS)
    if (!preview || preview.isClosed()) preview = await findPreview(main, errors)
    const page = preview && random.below(2) === 0 ? preview : main
    try {
      const gesture = await chooseGesture(page, random)
      note(page === main ? gesture.name : `preview: ${gesture.name}`)
      await gesture.make(page)
      if (page === main && random.below(LEAVING_ODDS) === 0) await leaveDialogs(page, note)
      if (page !== main && random.below(PREVIEW_ODDS) === 0) await closePreview()
    } catch (error) {
      // The preview comes and goes at any moment, even between a press and its release.
      if (page === main || !/closed|detached|destroyed|too early/i.test(String(error))) throw error
      await closePreview()
    }
  }
}

async function findPreview(main: Page, errors: string[]): Promise<Page | undefined> {
  const target = main
    .browser()
    .targets()
    .find((candidate) => candidate.url().endsWith('#/preview'))
  const preview = await target?.page().catch(() => null)
  if (preview) collectErrors(preview, errors)
  return preview ?? undefined
}

async function answerDialogs(program: RunningProgram, answer: (dialog: NativeDialog) => void) {
  for (;;) answer(await program.dialogs.next())
}

/** Runs in the page. What would end the walk: a click on 退出, and the system's print dialog. */
function keepProgramInReach(): void {
  window.print = () => {}
  const stopExit = (event: Event) => {
    const isExit = event.target instanceof Element && event.target.closest('[data-action="exit"]')
    if (isExit) event.stopPropagation()
  }
  addEventListener('click', stopExit, { capture: true })
}
