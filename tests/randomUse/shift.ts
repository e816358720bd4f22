import type { Page } from 'puppeteer-core'
import { expect } from 'vitest'
import type { Random } from '@/testing/seededRandom'
import { signIn } from '../harness/demonstration'
import { collectErrors } from '../harness/designer'
import { loggedErrors } from '../harness/log'
import { openFileName, projectInPage, shownFile } from '../harness/mainWindow'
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

/** Starts the program with the sample, uses it at random, saves, and opens the saved file anew. */
export async function workShift(shift: Shift): Promise<void> {
  const { workplace, random, loginName, note } = shift
  const files = [workplace.projectPath('吊牌', { isFilled: true })]
  const program = useProgram({ ...workplace.start, files })
  const atRandom = (dialog: NativeDialog) => note(workplace.answerAtRandom(dialog, random))
  let answer = atRandom
  void answerDialogs(program, (dialog) => answer(dialog))
  const page = await program.mainPage()
  const errors = collectErrors(page)
  const expectNoErrors = () => expect([...errors, ...loggedErrors(program)]).toEqual([])
  await openFileName(page)
  await page.evaluate(keepProgramInReach)
  if (loginName) await signIn(page, loginName)

  await useAtRandom(shift, page, errors)
  expectNoErrors()

  // A print point may not save, and nobody may who has not ended the job that runs.
  await leaveDialogs(page, note)
  await page.evaluate(() => api.cloud.logout())
  const path = workplace.projectPath('下班')
  answer = (dialog) => (dialog.kind === 'saveFile' ? dialog.pick(path) : atRandom(dialog))
  await expect
    .poll(
      async () => {
        await leaveDialogs(page, note)
        await page.keyboard.press('Escape')
        await clickMenuEntry(page, 'saveProjectAs')
        return openFileName(page)
      },
      { timeout: 60_000 },
    )
    .toMatch(/^下班\.\w+$/)
  const fileName = await openFileName(page)
  const { sheet, templates } = await projectInPage(page)
  expectNoErrors()
  await program.stop()

  const next = useProgram({ ...workplace.start, dataFolder: undefined, files: [path] })
  const nextPage = await next.mainPage()
  await shownFile(nextPage, fileName)
  expect(await projectInPage(nextPage)).toMatchObject({ sheet, templates })
  expect(loggedErrors(next)).toEqual([])
  await next.stop()
}

async function useAtRandom({ random, durationMs, note }: Shift, main: Page, errors: string[]) {
  let preview: Page | undefined
  for (const end = Date.now() + durationMs; Date.now() < end && errors.length === 0; ) {
    if (!preview || preview.isClosed()) preview = await findPreview(main, errors)
    const page = preview && random.below(2) === 0 ? preview : main
    try {
      const gesture = await chooseGesture(page, random)
      note(page === main ? gesture.name : `preview: ${gesture.name}`)
      await gesture.make(page)
      if (page === main && random.below(LEAVING_ODDS) === 0) await leaveDialogs(page, note)
      if (page !== main && random.below(PREVIEW_ODDS) === 0) {
        await main.evaluate(() => api.window.close('preview'))
      }
    } catch (error) {
      // The preview may go at any moment, even between a press and its release.
      if (page === main || !/closed|detached|destroyed/i.test(String(error))) throw error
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

/** Runs in the page. The two things that would end the walk: 退出, and the system's print dialog. */
function keepProgramInReach(): void {
  window.print = () => {}
  const stopExit = (event: Event) => {
    const isExit = event.target instanceof Element && event.target.closest('[data-action="exit"]')
    const isChoosing = !(event instanceof KeyboardEvent) || ['Enter', ' '].includes(event.key)
    if (isExit && isChoosing) event.stopImmediatePropagation()
  }
  for (const type of ['click', 'keydown']) addEventListener(type, stopExit, { capture: true })
}
