import { readFileSync } from 'node:fs'
import { basename } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import type { Page } from 'puppeteer-core'
import { parseProject } from '@/core/document/parseProject'
import { seededRandom, type Random } from '@/testing/seededRandom'
import { firstCell, openFileName, pressCtrl, shownFile, writeBackup } from './harness/mainWindow'
import { writeProject } from './harness/projectFiles'
import { typeInCell } from './harness/sheet'
import { type RunningProgram, startProgram } from './harness/startProgram'

/** Long enough for a save: the plug is pulled at any of its steps, or just after it. */
const LONGEST_MOMENT_MS = 150
const MOST_STEPS = 6
/** They make a file large enough for a torn write to show. */
const FILLER_ROWS = 2000

/** The first cell counts the edits: a number lower than expected is lost work. */
interface KnownFile {
  readonly path: string
  /** In the file since the last save that was reported as done. */
  saved: number
  /** In the file or its backup. */
  safe: number
  /** Typed last; a crash may swallow what is not safe. */
  typed: number
}

interface Answers {
  recovery: '恢复' | '放弃'
  unsavedWork: '保存' | '不保存'
  fileToOpen: string
}

interface Session {
  readonly page: Page
  readonly random: Random
  readonly files: readonly KnownFile[]
  readonly answers: Answers
  file: KnownFile
}

/** Works on two projects, pulls the plug at random moments, and throws when anything is lost. */
export async function crashAgainAndAgain(folder: string, seed: number, crashes: number) {
  const random = seededRandom(seed)
  const filler = Array.from({ length: FILLER_ROWS }, (_, row) => `第 ${row} 行`)
  const files = ['甲.bvkp', '乙.bvkp'].map((name): KnownFile => {
    return { path: writeProject(folder, name, ['0', ...filler]), saved: 0, safe: 0, typed: 0 }
  })
  for (let crash = 1; crash <= crashes; crash++) {
    const program = startProgram({
      dataFolder: folder,
      files: crash === 1 ? files.slice(0, 1).map(({ path }) => path) : [],
    })
    try {
      await workUntilCrash(program, files, random)
      files.forEach(checkFile)
    } catch (error) {
      throw new Error(`Crash ${crash} of seed ${seed}`, { cause: error })
    } finally {
      await program.killHard()
    }
  }
}

async function workUntilCrash(program: RunningProgram, files: KnownFile[], random: Random) {
  const answers: Answers = {
    recovery: random.below(5) === 0 ? '放弃' : '恢复',
    unsavedWork: '保存',
    fileToOpen: '',
  }
  void answerDialogs(program, answers, files)
  const page = await program.mainPage()
  const file = await openFile(page, files)
  const session: Session = { page, random, files, answers, file }

  const steps = [edit, edit, backUp, save, switchFile] as const
  for (let count = random.below(MOST_STEPS); count > 0; count--) await random.pick(steps)(session)

  const interrupted = random
    .pick(steps)(session)
    .catch(() => {})
  await wait(random.below(LONGEST_MOMENT_MS))
  await program.killHard()
  await interrupted
}

async function answerDialogs(program: RunningProgram, answers: Answers, files: KnownFile[]) {
  for (;;) {
    const dialog = await program.dialogs.next()
    if (dialog.kind === 'openFile') dialog.pick(answers.fileToOpen)
    else if (dialog.options.buttons?.includes('恢复')) {
      // Whoever does without the backup has the file.
      if (answers.recovery === '放弃') for (const file of files) file.safe = file.saved
      dialog.click(answers.recovery)
    } else dialog.click(answers.unsavedWork)
  }
}

/** The project that the window shows, which must hold all that was safe. */
async function openFile(page: Page, files: readonly KnownFile[]): Promise<KnownFile> {
  const shown = await openFileName(page)
  const file = files.find(({ path }) => shown.replace(' *', '') === basename(path))
  if (!file) throw new Error(`The window shows ${shown}`)
  const edits = Number(await firstCell(page))
  checkEdits(`The window with ${shown}`, edits, file.safe, file.typed)
  file.safe = edits
  file.typed = edits
  if (!shown.endsWith('*')) file.saved = edits
  return file
}

async function edit({ page, file }: Session) {
  file.typed++
  await typeInCell(page, 'A', 2, String(file.typed))
  await shownFile(page, `${basename(file.path)} *`)
}

async function backUp({ page, file }: Session) {
  if (await writeBackup(page)) file.safe = file.typed
}

async function save({ page, file }: Session) {
  await pressCtrl(page, 's')
  await shownFile(page, basename(file.path))
  file.saved = file.typed
  file.safe = file.typed
}

async function switchFile(session: Session) {
  const { page, random, files, answers, file } = session
  const other = files.find((one) => one !== file) ?? file
  answers.fileToOpen = other.path
  answers.unsavedWork = random.pick(['保存', '不保存'])
  if (answers.unsavedWork === '不保存') file.safe = file.saved
  await pressCtrl(page, 'o')
  await shownFile(page, basename(other.path))
  if (answers.unsavedWork === '保存') {
    file.saved = file.typed
    file.safe = file.typed
  }
  session.file = await openFile(page, files)
}

function checkFile({ path, saved, typed }: KnownFile) {
  const { project, warnings } = parseProject(readFileSync(path, 'utf8'))
  const { rows } = project.sheet
  if (warnings.length > 0 || rows.length !== FILLER_ROWS + 1) throw new Error(`${path} is damaged`)
  checkEdits(path, Number(rows[0]?.cells[0]), saved, typed)
}

function checkEdits(where: string, edits: number, least: number, most: number) {
  if (edits >= least && edits <= most) return
  throw new Error(`${where} has ${edits} edits, not ${least} to ${most}`)
}
